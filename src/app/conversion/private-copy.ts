import { readConfiguration, type FoundConfiguration } from '../../conversion/page-side';

// The system's dialog empties the file that the user chooses as the output. That can be the file whose configuration the
// user has edited, so its records are then read from a private copy, which only the application can access.

const PREFIX = 'edited ';

async function createCopy() {
  const root = await navigator.storage.getDirectory();
  const copy = await root.getFileHandle(PREFIX + crypto.randomUUID(), { create: true });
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
  const onBytes = (bytes: Uint8Array) => {
    if (!created) return;
    const { access } = created;
    try {
      if (access.write(bytes) < bytes.length) throw new Error('The disk took only a part');
    } catch (error) {
      access.truncate(0);
      access.close();
      created = giveUp(error);
    }
  };
  const found = await readConfiguration(file, { ...options, onBytes });
  created?.access.close();
  return { ...found, copy: created?.copy };
}

function giveUp(error: unknown): undefined {
  console.log('The file can be read, but not copied', error);
}

/** A copy that a worker is still writing is kept until the next call. */
export async function removePrivateCopies(): Promise<void> {
  try {
    const root = await navigator.storage.getDirectory();
    for await (const name of root.keys()) {
      if (name.startsWith(PREFIX)) await root.removeEntry(name).catch(() => {});
    }
  } catch (error) {
    console.log('There are no private files', error); // some browsers have no private files for some pages
  }
}
