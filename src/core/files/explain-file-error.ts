import { isErrorOfKind } from '../helpers/errors';

/** So fails the stream of a file that has changed since it was chosen; other ways to read it name a kind. */
const isChangedFile = (error: unknown): boolean =>
  isErrorOfKind(error, 'TypeError') && /network error/.test(String(error));

/** Why a file could not be read or written, and what to do; nothing where that isn't known. */
export function explainFileError(error: unknown): string | undefined {
  const isOneOf = (...kinds: string[]) => kinds.some((kind) => isErrorOfKind(error, kind));
  if (isOneOf('QuotaExceededError')) return 'The disk is full. Free some space, or choose another disk.';
  if (isOneOf('WriteError')) return 'The disk is full or gone. Free some space, or choose another disk.';
  if (isOneOf('NotFoundError', 'NotReadableError') || isChangedFile(error)) {
    return 'The file has changed or is gone since it was chosen. Choose it again. If it is still being written, copy it first.';
  }
  if (isOneOf('NotAllowedError', 'NoModificationAllowedError')) {
    return 'The file is protected or in use, or its disk is gone. Choose another place.';
  }
  return undefined;
}
