import { writeFile } from '../../../core';
import { chosenFiles } from './chosen-files';

const PREFIX = 'unfinished ';

/**
 * Runs long work that writes a file. If the browser crashes during the work, it leaves an incomplete file that no later page can
 * remove: the next start can name the file.
 */
export async function trackUnfinishedFile<Result>(
  file: FileSystemFileHandle,
  work: () => Promise<Result>,
): Promise<Result> {
  if (!globalThis.navigator?.locks) return work();
  const key = PREFIX + crypto.randomUUID();
  // Another tab must not name a file that is still being filled.
  return navigator.locks.request(key, async () => {
    await chosenFiles.keep(key, file);
    try {
      return await work();
    } finally {
      await chosenFiles.forget(key);
    }
  });
}

export const writeLongFile: typeof writeFile = (file, write) =>
  trackUnfinishedFile(file, () => writeFile(file, write));

/** The names of the files that were being filled when the browser died. Each is returned once. */
export async function takeUnfinishedFiles(): Promise<string[]> {
  if (!globalThis.navigator?.locks) return [];
  const { held = [] } = await navigator.locks.query();
  const running = new Set(held.map((lock) => lock.name));
  const names: string[] = [];
  for (const key of (await chosenFiles.keys()) ?? []) {
    if (!key.startsWith(PREFIX) || running.has(key)) continue;
    const file = await chosenFiles.find(key);
    if (file) names.push(file.name);
    await chosenFiles.forget(key);
  }
  return names;
}
