// Measures the waiting times of a compass calibration in the built application: opening a recording of 1 GB, and
// calibrating with the longest range that can be selected. The page must stay usable in the meantime.
import { chromium, type Page } from '@playwright/test';
import { closeSync, mkdtempSync, openSync, readFileSync, rmSync, writeSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import sirv from 'sirv';
import { diveAt, toVehicle } from '../instrument/dive/dive';
import * as instrument from '../instrument/records';
import { report } from './report';

declare global {
  var tasks: PerformanceEntry[];
}

const folder = mkdtempSync(path.join(tmpdir(), 'calibration-'));

/** One minute of a rotation, recorded by an instrument with IMU, magnetometer and AHRS. */
function recordsOfMinute(): Uint8Array[] {
  const start = Date.UTC(2024, 5, 12);
  const every = (hertz: number, build: (time: number, seconds: number) => Uint8Array) =>
    Array.from({ length: 60 * hertz }, (_, count) => build(start + (count * 1000) / hertz, count / hertz));
  return [
    ...every(75, (time, seconds) => {
      const field = toVehicle(diveAt(seconds, 'all').rotation, { x: 0.16, y: 0, z: 0.48 });
      return instrument.buildMagnetometer({ time, magnetometer: { ...field, x: field.x + 0.1 } });
    }),
    ...every(25, (time, seconds) => instrument.buildAhrs({ time, ...diveAt(seconds, 'all') })),
    ...every(130, (time) => instrument.buildImu({ time })),
  ].sort((a, b) => timeOf(a) - timeOf(b));
}

function timeOf(record: Uint8Array): number {
  const view = new DataView(record.buffer, record.byteOffset + record[1]!);
  return view.getUint32(4, true) + view.getUint32(8, true) / 1e6;
}

function writeRecording(name: string, minutes: number): string {
  const file = path.join(folder, name);
  const records = recordsOfMinute();
  const output = openSync(file, 'w');
  for (let minute = 0; minute < minutes; minute++) {
    writeSync(output, Buffer.concat(records));
    for (const record of records) instrument.postpone(record, 60);
  }
  closeSync(output);
  return file;
}

const serveFile = sirv('dist/page');
const server = createServer((request, response) => serveFile(request, response));
await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
const address = `http://localhost:${(server.address() as AddressInfo).port}/#/offlineCalibration`;

async function openCalibration(): Promise<Page> {
  const browser = await chromium.launch({ executablePath: process.env.TALVANE_BROWSER });
  const page = await browser.newPage({ viewport: { width: 1200, height: 800 } });
  const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string };
  await page.addInitScript((seen) => {
    localStorage.talvaneAppStore = JSON.stringify({ lastAcknowledgeReleaseLogVersion: seen });
    globalThis.tasks = [];
    const watcher = new PerformanceObserver((list) => globalThis.tasks.push(...list.getEntries()));
    watcher.observe({ type: 'longtask' });
  }, version);
  await page.goto(address);
  await page.locator('input[type=file]').waitFor({ state: 'attached' });
  await page.evaluate(() => (globalThis.tasks = []));
  return page;
}

/**
 * The page's longest task, in milliseconds, until the page shows the element. Later tasks don't count: the first
 * drawing in 3D depends on the machine's graphics.
 */
function longestTaskUntil(page: Page, selector: string): Promise<() => Promise<number>> {
  return page
    .evaluateHandle((awaited) => {
      const seen = { at: Infinity };
      new MutationObserver((_changes, observer) => {
        if (!document.querySelector(awaited)) return;
        seen.at = performance.now();
        observer.disconnect();
      }).observe(document.body, { childList: true, subtree: true });
      return seen;
    }, selector)
    .then(
      (handle) => () =>
        handle.evaluate(({ at }) => {
          const before = globalThis.tasks.filter(({ startTime }) => startTime < at);
          return Math.max(0, ...before.map(({ duration }) => duration));
        }),
    );
}

/** Current or maximum memory, in megabytes, of the process that runs the page and its workers. */
async function memoryOf(page: Page, value: 'VmRSS' | 'VmHWM'): Promise<number> {
  const session = await page.context().browser()!.newBrowserCDPSession();
  const { processInfo } = (await session.send('SystemInfo.getProcessInfo')) as {
    processInfo: { type: string; id: number }[];
  };
  const sizes = processInfo
    .filter(({ type }) => type === 'renderer')
    .map(({ id }) =>
      Number(new RegExp(`${value}:\\s+(\\d+)`).exec(readFileSync(`/proc/${id}/status`, 'utf8'))![1]),
    );
  return Math.max(...sizes) / 1000;
}

async function secondsUntil(page: Page, work: () => Promise<void>, text: string): Promise<number> {
  const start = performance.now();
  await work();
  await page.getByText(text).first().waitFor({ timeout: 300_000 });
  return (performance.now() - start) / 1000;
}

async function measureOpening(): Promise<void> {
  const file = writeRecording('long.talvane', 1200);
  const page = await openCalibration();
  const before = await memoryOf(page, 'VmRSS');
  const longestTask = await longestTaskUntil(page, '#SelectorChart');
  const choose = () => page.locator('input[type=file]').setInputFiles(file);
  report('a recording of 20 hours is open after', await secondsUntil(page, choose, 'Duration'), 's', {
    atMost: 10,
  });
  report('maximum memory for the recording', (await memoryOf(page, 'VmHWM')) - before, 'MB', { atMost: 300 });
  report('longest task of the page during this time', await longestTask(), 'ms', { atMost: 100 });
  await page.context().browser()!.close();
}

async function measureCalibrating(mode: string): Promise<void> {
  const page = await openCalibration();
  await page.locator('input[type=file]').setInputFiles(path.join(folder, 'short.talvane'));
  await page.getByRole('button', { name: 'Load dataset' }).click({ timeout: 300_000 });
  await page.getByLabel('Calibration mode').click();
  await page.getByRole('option', { name: mode, exact: true }).click();
  let seconds = Infinity;
  let taskMs = Infinity;
  // The fastest round counts: other work on the machine only adds to the time.
  for (let round = 0; round < 3; round++) {
    const longestTask = await longestTaskUntil(page, '.data-table');
    const start = () => page.getByRole('button', { name: 'Start calibration' }).click();
    seconds = Math.min(seconds, await secondsUntil(page, start, 'Key figures'));
    await page.waitForTimeout(300); // the browser reports long tasks with a delay
    taskMs = Math.min(taskMs, await longestTask());
    await page.evaluate(() => (globalThis.tasks = []));
    await page.getByRole('button', { name: 'Back' }).click();
  }
  report(`five hours, ${mode}: result after`, seconds, 's', { atMost: 2 });
  report('longest task of the page during this time', taskMs, 'ms', { atMost: 100 });
  await page.context().browser()!.close();
}

try {
  writeRecording('short.talvane', 299);
  await measureCalibrating('Hard iron');
  await measureCalibrating('Hard and soft iron');
  await measureOpening();
} finally {
  rmSync(folder, { recursive: true });
  server.close();
}
process.exit();
