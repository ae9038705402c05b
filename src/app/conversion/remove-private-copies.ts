import { isOnlyCopy } from '../../device';
import { isPrivateCopy, provideSpareCopy } from './private-copy';

/** Keeps a copy that a worker is still writing or that a window needs, and the only copy of a recording. */
export async function removePrivateCopies(): Promise<void> {
  try {
    const root = await navigator.storage.getDirectory();
    const spare = await provideSpareCopy();
    const { held = [] } = await navigator.locks.query();
    const needed = new Set([spare.name, ...held.map((lock) => lock.name)]);
    for await (const name of root.keys()) {
      if (!isPrivateCopy(name) || needed.has(name) || (await isOnlyCopy(name))) continue;
      await root.removeEntry(name).catch(() => {});
    }
  } catch (error) {
    console.log('There are no private files', error); // some browsers have no private files for some pages
  }
}
