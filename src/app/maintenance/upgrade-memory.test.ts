import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { minutesToWait, type Interruption } from './interruption';
import { readNotes, storeNote } from './upgrade-memory';

const MINUTE_MS = 60_000;
const versions = { previousVersion: '5.0.0', trialVersion: '5.1.0-7' };

beforeEach(() => {
  vi.useFakeTimers();
  const saved: Record<string, string> = {};
  const storage = {
    getItem: (key: string) => saved[key],
    setItem: (key: string, value: string) => (saved[key] = value),
  };
  for (const name of ['localStorage', 'sessionStorage']) vi.stubGlobal(name, storage);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** All times are in minutes. */
test.each<[Interruption, left: number, closed: number, clockChange: number, leftAtStart: number]>([
  ['writingDvl', 7, 2, 0, 5],
  ['writingDvl', 7, 8, 0, 0],
  ['writingDvl', 7, 2, -60, 10], // the instrument has been writing for an unknown time
  ['writingTalvane', 1, 0, -60, 2],
  ['writingDvl', 0, 2, -60, 0],
  ['slowDvl', 2, 0, -60, 0],
  ['notConfirmed', 0, 0, -60, 0],
])(
  '%s: with %i min left, the page is closed for %i min and the clock changes by %i min: %i min left',
  (interruption, left, closed, clockChange, leftAtStart) => {
    storeNote(300000, { interruption, ...versions, waitEnd: performance.now() + left * MINUTE_MS });
    vi.advanceTimersByTime(closed * MINUTE_MS);
    vi.setSystemTime(Date.now() + clockChange * MINUTE_MS);
    const note = readNotes()[300000]!;
    expect(note).toMatchObject({ interruption, ...versions });
    expect(minutesToWait(note, performance.now())).toBe(leftAtStart);
  },
);
