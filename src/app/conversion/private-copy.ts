import { readConfiguration, type FoundConfiguration } from '../../conversion/page-side';

// The system's dialog empties the file that the user chooses as the output. That can be the file whose configuration the
// user has edited, so its records are then read from a private copy, which only the application can access.

const PREFIX = 'edited ';

export const isPrivateCopy = (name: string): boolean => name.startsWith(PREFIX);

/**
 * Returns the empty file for the next copy. It is created in advance: the browser writes the name of a new file to the disk up
 * to half a minute late, and by then the original may have been replaced.
 */
export async function provideSpareCopy(): Promise<FileSystemFileHandle> {
  const root = await navigator.storage.getDirectory();
  for await (const [name, entry] of root.entries()) {
    if (!isPrivateCopy(name)) continue;
    const spare = entry as FileSystemFileHandle;
    const file = await spare.getFile().catch(() => undefined); // a power failure can leave the name of a deleted file
    if (file?.size === 0) return spare;
  }
  return root.getFileHandle(PREFIX + crypto.randomUUID(), { create: true });
}

/** Prevents other windows from deleting the copy until this page closes or calls the returned function. */
export function protectCopy({ name }: FileSystemFileHandle): () => void {
  let end = () => {};
  const ended = new Promise<void>((resolve) => (end = resolve));
  void navigator.locks.request(name, () => ended);
  return end;
}

async function createCopy() {
  const copy = await provideSpareCopy();
  return { copy, access: await copy.createSyncAccessHandle() };
}

/**
 * For a worker: only there, the copy can be written as fast as the file is read. There is no copy if the disk doesn't have
 * enough space for it.
 */
export async function readAndCopy(
  file: File,
  options?: Parameters<typeof readConfiguration>[1],
): Promise<FoundConfiguration & { copy?: FileSystemFileHandle }> {
  let created = await createCopy().catch(giveUp);
  const useCopy = (work: (access: FileSystemSyncAccessHandle) => void) => {
    if (!created) return;
    const { access } = created;
    try {
      work(access);
    } catch (error) {
      access.truncate(0);
      access.close();
      created = giveUp(error);
    }
  };
  const onBytes = (bytes: Uint8Array) =>
    useCopy((access) => {
      if (access.write(bytes) < bytes.length) throw new Error('The disk took only a part');
    });
  const found = await readConfiguration(file, { ...options, onBytes });
  useCopy((access) => access.flush()); // the copy must survive a power failure while the original is replaced
  created?.access.close();
  await provideSpareCopy().catch(() => {}); // for the next file
  return { ...found, copy: created?.copy };
}

function giveUp(error: unknown): undefined {
  console.log('The file can be read, but not copied', error);
}
