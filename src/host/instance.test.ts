/*
 * Checks that starts sharing a profile folder agree on one owner, and that later starts reach this
 * owner. Each test gets its own temporary folder, because the sockets in it are what the starts
 * share. The last test simulates platform and connection errors, so it gives the same results on
 * every system.
 */
import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { Socket } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { claimProfile, showRunningInstance } from './instance';

let folder: string;
beforeEach(async () => (folder = await mkdtemp(path.join(tmpdir(), 'talvane-'))));
afterEach(async () => {
  vi.restoreAllMocks();
  // Restoring the mocks doesn't bring back the stubbed `process`.
  vi.unstubAllGlobals();
  await rm(folder, { recursive: true });
});

it('lets only one of many simultaneous starts claim the profile, and shows its window for later starts', async () => {
  await writeFile(path.join(folder, 'host-7.sock'), ''); // left behind by a host that was killed
  const shows = Array.from({ length: 20 }, () => vi.fn(() => true));
  const claims = await Promise.all(shows.map((show) => claimProfile(folder, show)));
  expect(claims.filter(Boolean)).toHaveLength(1);

  const winner = shows[claims.indexOf(true)]!;
  // Losers of the race may already have called this function. The count of two below is for the
  // two later starts alone.
  winner.mockClear();
  expect(await showRunningInstance(folder)).toBe(true);
  expect(await claimProfile(folder, () => true)).toBe(false);
  expect(winner).toHaveBeenCalledTimes(2);
  // The leftover 7 is gone, and the winner holds 8.
  expect(await readdir(folder)).toEqual(['host-8.sock']);
});

it('opens the window even if no socket can be created', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const deepFolder = path.join(folder, 'x'.repeat(120)); // longer than the path of a socket may be
  expect(await claimProfile(deepFolder, () => true)).toBe(true);
  expect(error).toHaveBeenCalledOnce();
});

it.each([
  ['win32', 'EPERM', true],
  ['win32', 'EACCES', true],
  ['win32', 'ENOENT', false],
  ['linux', 'EACCES', false], // the socket of a host that was killed
  ['linux', 'ECONNREFUSED', false],
])('on %s, takes the answer %s to a second start as "already open": %s', async (platform, code, isOpen) => {
  const print = vi.spyOn(console, 'log').mockImplementation(() => {});
  // Inherits everything from the real `process` and overrides only `platform`.
  vi.stubGlobal('process', Object.create(process, { platform: { value: platform } }));
  vi.spyOn(Socket.prototype, 'connect').mockImplementation(function (this: Socket) {
    // The socket emits the error as an event, like a connection that really failed.
    return this.destroy(Object.assign(new Error(code), { code }));
  });
  expect(await showRunningInstance(folder)).toBe(isOpen);
  expect(print).toHaveBeenCalledTimes(isOpen ? 1 : 0);
});
