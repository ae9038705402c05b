// Measures the support file of an instrument with 5 MB of logs and an application with 200,000 log records:
// how long it takes, and for how long it blocks the window.
import type { Page } from '@playwright/test';
import { connect, standInForPickers } from '../e2e/application';
import { Desktop } from '../e2e/desktop';
import { startInstrument } from '../instrument';
import { report } from './report';

const LOG_BYTES = 5_000_000;
const RECORD_COUNT = 200_000;
const BLOCKED_GOAL_MS = 200;

/** Adds copies of a record that the application has written itself. */
async function fillLog(count: number): Promise<void> {
  const settled = <T>(request: IDBRequest<T>) =>
    new Promise<T>((resolve) => (request.onsuccess = () => resolve(request.result)));
  const database = await settled(indexedDB.open('korvel-talvane-db'));
  const [{ id: _id, ...record }] = await settled(
    database.transaction('logs').objectStore('logs').getAll(null, 1),
  );
  const stack = 'Error: Timed out in 4000 ms.\n'.repeat(20);
  for (let start = 0; start < count; start += 5000) {
    const transaction = database.transaction('logs', 'readwrite');
    for (let index = start; index < start + 5000; index++) {
      const when = new Date(Date.now() - 86_400_000 + index * 100);
      transaction.objectStore('logs').add({ ...record, message: `Command ${index} failed`, stack, when });
    }
    await new Promise((resolve) => (transaction.oncomplete = resolve));
  }
  database.close();
}

/** Waits until the dialog shows that the file is ready, and returns the longest task of the page until then. */
function watchUntilSaved(): Promise<{ ms: number; blockedMs: number }> {
  const start = performance.now();
  let blockedMs = 0;
  const observer = new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) blockedMs = Math.max(blockedMs, duration);
  });
  observer.observe({ type: 'longtask' });
  return new Promise((resolve) => {
    const timer = setInterval(() => {
      if (!document.body.textContent!.includes('The zip-file is now ready')) return;
      clearInterval(timer);
      resolve({ ms: performance.now() - start, blockedMs });
    }, 100);
  });
}

async function measure(page: Page): Promise<void> {
  await page.goto(new URL('#/support', page.url()).href);
  await page.getByRole('button', { name: 'Get support file' }).click();
  const saved = page.evaluate(watchUntilSaved);
  await page.getByRole('button', { name: 'Download support files' }).click();
  const { ms, blockedMs } = await saved;
  console.log(`support file: ${(ms / 1000).toFixed(1)} s`);
  report('longest time that the window is blocked', blockedMs, 'ms', { atMost: BLOCKED_GOAL_MS });
}

const instrument = await startInstrument({ logBytes: LOG_BYTES });
const desktop = await Desktop.open();
const application = await desktop.start();
const page = await application.findPage();
await page.getByRole('dialog').waitFor(); // the release log of the first start
await page.keyboard.press('Escape');
await page.getByRole('dialog').waitFor({ state: 'detached' });
await page.evaluate(standInForPickers);
await connect(page, instrument.port);
await page.evaluate(fillLog, RECORD_COUNT);
await measure(page);
await page.evaluate(() => windowBridge!.close());
await application.ended;
await desktop.close();
await instrument.stop();
process.exit();
