import { readConfiguration, type FoundConfiguration } from '../../conversion/page-side';

// The system's dialog empties the file that the user chooses to save to. That may be the very file whose configuration
// he has edited, so its records are then taken from a copy that only the application can reach.

const FOLDER = 'edited';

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
): Promise<FoundConfiguration & { copy: File }> {
  const copy = await openCopy();
  const found = await readConfiguration(file, { ...options, onBytes: copy.write });
  return { ...found, copy: await copy.finish() };
}

async function openCopy() {
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(FOLDER, { create: true });
  const file = (await folder.getFileHandle(crypto.randomUUID(), { create: true })) as PrivateFile;
  const access = await file.createSyncAccessHandle();
  return {
    write(bytes: Uint8Array): void {
      if (access.write(bytes) < bytes.length) throw new DOMException('', 'QuotaExceededError');
    },
    finish(): Promise<File> {
      access.close();
      return file.getFile();
    },
  };
}

/** One that a worker still fills stays until the next time. */
export async function removePrivateCopies(): Promise<void> {
  try {
    const root = await navigator.storage.getDirectory();
    await root.removeEntry(FOLDER, { recursive: true });
  } catch {
    // There is none.
  }
}
