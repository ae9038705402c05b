/*
 * Checks how `waitForEnd` treats a browser whose window never opens, with an event emitter in
 * place of the process and simulated time.
 */
import type { ChildProcess } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { PassThrough } from 'node:stream';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { waitForEnd } from './browser';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('reports a browser that opens no window, first while it is running and then when it has ended', async () => {
  const print = vi.spyOn(console, 'log').mockImplementation(() => {});
  const browser = Object.assign(new EventEmitter(), { spawnfile: 'chrome', stderr: new PassThrough() });
  const ended = waitForEnd(browser as unknown as ChildProcess, () => false);
  // Passes the 30-second limit, after which one reminder is due. `waitForEnd` sets that timer
  // itself, so the fake clock must be installed before the call.
  vi.advanceTimersByTime(60_000);
  expect(print.mock.calls).toEqual([[expect.stringMatching(/^chrome has not opened the window yet\. /)]]);
  browser.stderr.write('Missing X server');
  browser.emit('close');
  await expect(ended).rejects.toThrow(/^chrome closed without opening the window\. [^]*Missing X server$/);
});
