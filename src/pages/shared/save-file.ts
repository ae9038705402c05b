/** The picker of a browser that has one; the DOM's types lack it. */
interface SavePicker {
  showSaveFilePicker(options: {
    suggestedName: string;
    types: { description: string; accept: Record<string, string[]> }[];
  }): Promise<FileSystemFileHandle>;
}

interface FileProposal {
  suggestedName: string;
  description: string;
  /** File name endings by media type. */
  accept: Record<string, string[]>;
}

/** Lets the user choose where to save, and gives that file ready for writing. */
export async function createFileToSave(proposal: FileProposal): Promise<FileSystemWritableFileStream> {
  const { suggestedName, description, accept } = proposal;
  const handle = await (globalThis as unknown as SavePicker).showSaveFilePicker({
    suggestedName,
    types: [{ description, accept }],
  });
  return handle.createWritable();
}

/** The user closed the picker: nothing has failed. */
export function isCancelled(error: unknown): boolean {
  return /aborted/i.test(error instanceof Error ? error.message : String(error));
}
