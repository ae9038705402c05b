import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Device } from '../types';
import { waitForBootBanner } from './reboot';

let line: ReadableStreamDefaultController<Uint8Array>;
let wasCancelled: boolean;
const device = {
  getMainReadStream: () => ({
    readStream: new ReadableStream<Uint8Array>({
      start: (controller) => void (line = controller),
      cancel: () => void (wasCancelled = true),
    }),
  }),
} as unknown as Device;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue();
  wasCancelled = false;
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each([
  { name: 'a banner in pieces', chunks: ['Boot 1.2\r\nKorvel Mera', 'vo XRT1000\r\n'], expected: true },
  { name: 'the other model', chunks: ['Korvel Talvane1000'], expected: true },
  {
    name: 'a banner that comes too late',
    chunks: ['.'.repeat(1001), 'Korvel Talvane1000 ready'],
    expected: false,
  },
  { name: 'silence', chunks: ['Boot 1.2\r\n'], expected: false },
])('$name: $expected', async ({ chunks, expected }) => {
  const isBack = waitForBootBanner(device);
  for (const chunk of chunks) line.enqueue(new TextEncoder().encode(chunk));
  await vi.advanceTimersByTimeAsync(90_000);
  expect(await isBack).toBe(expected);
  expect(wasCancelled).toBe(true);
});
