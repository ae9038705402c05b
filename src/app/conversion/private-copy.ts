import { readConfiguration, type FoundConfiguration } from '../../conversion/page-side';

// The system's dialog empties the file that the user chooses to save to. That may be the very file whose configuration
// he has edited, so its records are then taken from a copy that only the application can reach.

const PREFIX = 'edited ';

/** Missing in the DOM's types, which know the page only. */
interface SyncAccessHandle {
  write(bytes: Uint8Array): number;
  close(): void;
}
type PrivateFile = FileSystemFileHandle & { createSyncAccessHandle(): Promise<SyncAccessHandle> };

/** For a worker: only there can such a file be filled as fast as the other one is read. */
export async function readAndCopy(
  file: File,
  options?: Parameters<typeof readConfiguration>[1],
): Promise<FoundConfiguration & { copy: FileSystemFileHandle }> {
  const root = await navigator.storage.getDirectory();
  const copy = (await root.getFileHandle(PREFIX + crypto.randomUUID(), { create: true })) as PrivateFile;
  const access = await copy.createSyncAccessHandle();
  const onBytes = (bytes: Uint8Array) => {
    if (access.write(bytes) < bytes.length) throw new DOMException('', 'QuotaExceededError');
  };
  const found = await readConfiguration(file, { ...options, onBytes });
  access.close();
  return { ...found, copy };
}

/** One that a worker still fills stays until the next time. */
export async function removePrivateCopies(): Promise<void> {
  try {
    const root = await navigator.storage.getDirectory();
    for await (const name of root.keys()) {
      if (name.startsWith(PREFIX)) await root.removeEntry(name).catch(() => {});
    }
  } catch (error) {
    console.log('There are no private files', error); // not every browser has them for every page
  }
}
