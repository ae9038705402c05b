import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { claimProfile, showRunningInstance } from './instance';

let folder: string;
beforeEach(async () => (folder = await mkdtemp(path.join(tmpdir(), 'talvane-'))));
afterEach(() => rm(folder, { recursive: true }));

it('lets only one of many simultaneous starts claim the profile, and shows its window for later starts', async () => {
  await writeFile(path.join(folder, 'host-7.sock'), ''); // left behind by a host that was killed
  const shows = Array.from({ length: 20 }, () => vi.fn());
  const isClosing = () => false;
  const claims = await Promise.all(shows.map((show) => claimProfile(folder, { show, isClosing })));
  expect(claims.filter(Boolean)).toHaveLength(1);

  const winner = shows[claims.indexOf(true)]!;
  winner.mockClear();
  expect(await showRunningInstance(folder)).toBe(true);
  expect(await claimProfile(folder, { show() {}, isClosing })).toBe(false);
  expect(winner).toHaveBeenCalledTimes(2);
  expect(await readdir(folder)).toEqual(['host-8.sock']);
});

it('opens the window even if no socket can be created', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const deepFolder = path.join(folder, 'x'.repeat(120)); // longer than the path of a socket may be
  expect(await claimProfile(deepFolder, { show() {}, isClosing: () => false })).toBe(true);
  expect(error).toHaveBeenCalledOnce();
});
