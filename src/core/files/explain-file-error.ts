import { isErrorOfKind } from '../../basics';

/**
 * Streams of a file that was changed after it was chosen fail with this error. Other ways to read the file fail with a
 * specific kind of error.
 */
const isChangedFile = (error: unknown): boolean =>
  isErrorOfKind(error, 'TypeError') && /network error/.test(String(error));

/** Explains why a file could not be read or written, and what to do. Returns undefined if the reason is unknown. */
export function explainFileError(error: unknown): string | undefined {
  const isOneOf = (...kinds: string[]) => kinds.some((kind) => isErrorOfKind(error, kind));
  if (isOneOf('QuotaExceededError')) return 'The disk is full. Free up some space or choose another disk.';
  if (isOneOf('WriteError'))
    return 'The output disk is full or no longer connected, or the file has reached 4 GB on a FAT32 disk. Free up some space or choose another location.';
  if (isOneOf('NotFoundError', 'NotReadableError') || isChangedFile(error)) {
    return 'The file was changed, moved or deleted after you chose it. Choose it again. If another program is still writing to it, make a copy first.';
  }
  if (isOneOf('PickerBlockedError')) {
    return 'The browser does not let the application access files, probably because of a policy. Ask your administrator, or use another browser.';
  }
  if (isOneOf('NotAllowedError', 'NoModificationAllowedError')) {
    return 'The file is write-protected or in use, or its disk is no longer connected. Choose another location.';
  }
  return undefined;
}
