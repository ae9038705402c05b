import { vi } from 'vitest';

/** Simulates the browser's file pickers, the user's choice, and a disk that the caller may fill. */
export function stubFilePickers() {
  const disk = new Map<string, Blob>();

  const handleOf = (name: string) => ({
    name,
    getFile: async () => new File([disk.get(name)!], name),
    remove: async () => void disk.delete(name),
    async createWritable() {
      const written: BlobPart[] = [];
      const file = new WritableStream<BlobPart>({
        write: (chunk) => void written.push(new Blob([chunk])), // the caller may reuse its memory
        close: () => void disk.set(name, new Blob(written)),
      });
      async function write(chunk: BlobPart): Promise<void> {
        const writer = file.getWriter();
        await writer.write(chunk).finally(() => writer.releaseLock());
      }
      return Object.assign(file, { write });
    },
  });

  const showOpenFilePicker = vi.fn(async () => [...disk.keys()].map(handleOf));
  const showSaveFilePicker = vi.fn(async ({ suggestedName }: { suggestedName: string }) => {
    disk.set(suggestedName, new Blob());
    return handleOf(suggestedName);
  });
  vi.stubGlobal('showOpenFilePicker', showOpenFilePicker);
  vi.stubGlobal('showSaveFilePicker', showSaveFilePicker);
  return { disk, showOpenFilePicker, showSaveFilePicker };
}

/** The file that the user has chosen for a recording. */
export const savedDive = {
  name: 'dive.talvane',
  getFile: async () => new File(['dive'], 'dive.talvane'),
} as FileSystemFileHandle;

/** The error of a picker that the user closes. */
export const closedPicker = () => new DOMException('The user aborted a request.', 'AbortError');
