import { readConfiguration, type FoundConfiguration } from '../../conversion/page-side';

// The system's dialog empties the file that the user chooses to save to. That may be the very file whose configuration
// he has edited, so its records are then taken from a copy that only the application can reach.

const PREFIX = 'edited ';

async function createCopy() {
  const root = await navigator.storage.getDirectory();
  const copy = await root.getFileHandle(PREFIX + crypto.randomUUID(), { create: true });
  return { copy, access: await copy.createSyncAccessHandle() };
}

/**
 * For a worker: only there can such a file be filled as fast as the other one is read. The copy is missing where the
 * disk has no room for it.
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
