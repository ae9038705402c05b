import { isOnlyCopy } from '../../device';
import { isPrivateCopy, provideSpareCopy } from './private-copy';

/** A copy that a worker is still writing is kept until the next call, and so is the only copy of a recording. */
export async function removePrivateCopies(): Promise<void> {
  try {
    const root = await navigator.storage.getDirectory();
    const spare = await provideSpareCopy();
    for await (const name of root.keys()) {
      if (!isPrivateCopy(name) || name === spare.name || (await isOnlyCopy(name))) continue;
      await root.removeEntry(name).catch(() => {});
    }
  } catch (error) {
    console.log('There are no private files', error); // some browsers have no private files for some pages
  }
}
