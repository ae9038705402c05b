import { errorOfKind, errorText, isCancelled, isErrorOfKind } from '../../basics';

/** The files that a picker shows first. The user can switch to all files unless `excludeAcceptAllOption` is set. */
export interface FileType {
  description: string;
  /** File name endings by media type. */
  accept: Record<string, string[]>;
}

/** The file pickers of Chromium, which are missing in the DOM's types. */
interface Pickers {
  showOpenFilePicker(options: { types: FileType[]; multiple: boolean }): Promise<FileSystemFileHandle[]>;
  showSaveFilePicker(
    options: SavePickerOptions & { types: FileType[]; suggestedName: string },
  ): Promise<FileSystemFileHandle>;
}

interface SavePickerOptions {
  /** The picker opens in the folder of this file. */
  startIn?: FileSystemFileHandle;
  /** Offers only files of the given type. */
  excludeAcceptAllOption?: boolean;
}
const pickers = globalThis as unknown as Pickers;

/** The file type for all files of the application itself, with any extension. */
export function dataFiles(ending = '.talvane'): FileType {
  return { description: 'Data Files', accept: { 'application/text-plain': [ending] } };
}

let isPickerOpen = false;

/**
 * Returns undefined if the user closes the picker, or if a picker is already open, perhaps behind the window. Fails
 * with a "PickerBlockedError" if the browser shows no picker because a policy forbids it.
 */
async function pick<T>(showPicker: () => Promise<T>): Promise<T | undefined> {
  if (isPickerOpen) return undefined;
  isPickerOpen = true;
  // Enter is often pressed twice in the picker. The second one must not press the button that has opened it.
  (globalThis.document?.activeElement as HTMLElement | null)?.blur();
  try {
    return await showPicker();
  } catch (error) {
    if (isCancelled(error)) return undefined;
    // Later, the same error would mean that the file itself can't be written.
    if (isErrorOfKind(error, 'NotAllowedError'))
      throw errorOfKind('PickerBlockedError', errorText(error), error);
    throw error;
  } finally {
    isPickerOpen = false;
  }
}

/** Lets the user choose one or more files to read. Returns an empty list if the user closes the picker. */
export async function pickFiles(type: FileType, { multiple = false } = {}): Promise<File[]> {
  const handles = await pick(() => pickers.showOpenFilePicker({ types: [type], multiple }));
  return Promise.all((handles ?? []).map((handle) => handle.getFile()));
}

/**
 * Lets the user choose where to save a file. Returns undefined if the user closes the picker. The picker creates an
 * empty file and replaces an existing one, on some systems without asking. The caller must fill the file with
 * `writeFile` or remove it with `discardFile`.
 */
export function pickFileToSave(
  suggestedName: string,
  type: FileType,
  options: SavePickerOptions = {},
): Promise<FileSystemFileHandle | undefined> {
  return pick(() => pickers.showSaveFilePicker({ types: [type], suggestedName, ...options }));
}
