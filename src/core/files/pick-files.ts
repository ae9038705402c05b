import { isCancelled } from '../../basics';

/** What a picker shows at first. The choice of all files is there as well, unless it is left out. */
export interface FileType {
  description: string;
  /** File name endings by media type. */
  accept: Record<string, string[]>;
}

/** The pickers of a browser that has them; the DOM's types lack them. */
interface Pickers {
  showOpenFilePicker(options: { types: FileType[]; multiple: boolean }): Promise<FileSystemFileHandle[]>;
  showSaveFilePicker(
    options: SavePickerOptions & { types: FileType[]; suggestedName: string },
  ): Promise<FileSystemFileHandle>;
}

interface SavePickerOptions {
  /** A file in whose folder the picker opens. */
  startIn?: FileSystemFileHandle;
  /** Shows files of the type alone. */
  excludeAcceptAllOption?: boolean;
}
const pickers = globalThis as unknown as Pickers;

/** What the application itself reads and writes goes by this name, whatever its ending. */
export function dataFiles(ending = '.talvane'): FileType {
  return { description: 'Data Files', accept: { 'application/text-plain': [ending] } };
}

let isPickerOpen = false;

/** Nothing when the user closes the picker, or when one is open already, maybe behind the window. */
async function pick<T>(showPicker: () => Promise<T>): Promise<T | undefined> {
  if (isPickerOpen) return undefined;
  isPickerOpen = true;
  try {
    return await showPicker();
  } catch (error) {
    if (isCancelled(error)) return undefined;
    throw error;
  } finally {
    isPickerOpen = false;
  }
}

/** Lets the user choose a file to read, or several. None when the picker is closed. */
export async function pickFiles(type: FileType, { multiple = false } = {}): Promise<File[]> {
  const handles = await pick(() => pickers.showOpenFilePicker({ types: [type], multiple }));
  return Promise.all((handles ?? []).map((handle) => handle.getFile()));
}

/**
 * Lets the user choose where to save. Nothing when the picker is closed. The file is there from now on, and
 * empty, also where another one stood, and not every system asks before: fill it with `writeFile`, or remove it with
 * `discardFile`.
 */
export function pickFileToSave(
  suggestedName: string,
  type: FileType,
  options: SavePickerOptions = {},
): Promise<FileSystemFileHandle | undefined> {
  return pick(() => pickers.showSaveFilePicker({ types: [type], suggestedName, ...options }));
}
