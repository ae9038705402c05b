// Runs in the page of the benchmark `log-store`.
import { openLogDatabase } from '../../../src/core/log/log-database';
import { createLogStore } from '../../../src/core/log/log-store';
import type { LogRecord } from '../../../src/core/log/types';

const dbName = 'bench';
const spanMs = 31 * 86_400_000;

function makeRecord(index: number, when: Date): LogRecord {
  const isError = index % 5 === 0;
  return {
    code: isError ? 1000 + (index % 7) : 51,
    message: `Command ${index} was executed`,
    type: isError ? 'ERROR' : 'LOG',
    level: isError ? 'ERROR' : 'INFO',
    stack: isError ? 'Error: Timed out in 4000 ms.\n'.repeat(20) : '',
    appName: 'korvel-talvane',
    appVersion: '2.12.1',
    when,
    userAgent: { browser: { name: 'Chrome' }, engine: { name: 'Blink' }, os: { name: 'Linux' } },
    osInfo: { platform: 'linux', name: 'Debian GNU/Linux 12', release: '6.1', architecture: 'x64' },
  };
}

/** Spreads the records over the last 31 days, so that one day is too old when the store is opened. */
async function fill(count: number): Promise<void> {
  const database = await openLogDatabase(dbName);
  const oldest = Date.now() - spanMs;
  for (let start = 0; start < count; start += 10_000) {
    const { store, done } = database.transaction('logs', 'readwrite');
    for (let index = start; index < Math.min(start + 10_000, count); index++) {
      void store.add(makeRecord(index, new Date(oldest + (index / count) * spanMs)));
    }
    await done;
  }
  database.close();
}

interface Figure {
  name: string;
  /** Time until the result is available. */
  ms: number;
  /** Longest time during which the page could not react. */
  blockedMs: number;
}

async function time<Result>(figures: Figure[], name: string, work: () => Promise<Result>): Promise<Result> {
  const start = performance.now();
  let last = start;
  let blockedMs = 0;
  const tick = () => {
    blockedMs = Math.max(blockedMs, performance.now() - last);
    last = performance.now();
  };
  const ticks = setInterval(tick, 4);
  const result = await work();
  tick();
  clearInterval(ticks);
  figures.push({ name, ms: last - start, blockedMs });
  return result;
}

async function measure(): Promise<Figure[]> {
  const figures: Figure[] = [];
  const store = await time(figures, 'open, one day too old', () => createLogStore({ dbName }));
  const newest = { direction: 'prev', size: 50 } as const;
  await time(figures, 'count all', () => store.getSize());
  await time(figures, 'first page', () => store.getFrom(newest));
  await time(figures, 'page in the middle', () => store.getFrom({ ...newest, fromIndex: 100_000 }));
  for (const filter of [{ level: 'ERROR' }, { code: 51 }, { level: 'ERROR', code: 1003 }]) {
    const name = Object.keys(filter).join(' and ');
    await time(figures, `count by ${name}`, () => store.getSize({ filter }));
    await time(figures, `page by ${name}`, () => store.getFrom({ ...newest, fromIndex: 1000, filter }));
  }
  await time(figures, 'open, everything too old', () => createLogStore({ dbName, ttlDays: 0 }));
  await time(figures, 'log while the rest ages out', () => store.addLog(makeRecord(1, new Date())));
  return figures;
}

const page = { fill, measure };
export type LogStorePage = typeof page;
Object.assign(window, { page });
