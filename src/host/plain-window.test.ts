/*
 * Follows a PlainWindow through a crash, a reload and a final close of its page. A sleeping shell
 * script stands for the browser and bare event emitters for the pages' sockets, while the test
 * moves the clock.
 */
import { EventEmitter } from 'node:events';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { PlainWindow } from './plain-window';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'talvane-'));
  // Only these two are faked, so that files and the child process keep working normally.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(async () => {
  vi.useRealTimers();
  await rm(folder, { recursive: true });
});

it('ends a browser without a page after a minute, in which the user can reload a crashed page', async () => {
  const program = path.join(folder, 'browser');
  // With exec, sleep takes over the shell's process, so no child is left behind when that process
  // is ended.
  await writeFile(program, '#!/bin/sh\nexec sleep 100', { mode: 0o755 });
  const window = new PlainWindow({ program, profileFolder: folder }, 'http://talvane.localhost', () => {});
  const openPage = () => {
    const page = new EventEmitter();
    window.addPage(page as WebSocket);
    return page;
  };
  const crashed = openPage();
  crashed.emit('close');
  vi.advanceTimersByTime(59_000);
  const reloaded = openPage();
  // 118 seconds have now passed since the crash. The window is still there only because the new
  // page has cancelled the timer.
  vi.advanceTimersByTime(59_000);
  expect(window.show()).toBe(true);
  reloaded.emit('close');
  vi.advanceTimersByTime(60_000);
  await window.closed;
  expect(window.show()).toBe(false);
});
