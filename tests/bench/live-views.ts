// Shows every card and twelve charts of an instrument that sends at its highest rates. Measures how smoothly
// they are drawn, how soon a new value is on the screen, and how much memory a day takes. Then measures the
// view of each sensor.
// Measures only the named views: node scripts/run-ts.mjs tests/bench/live-views.ts imu adcp
import { chromium, type Page } from '@playwright/test';
import { readFile } from 'node:fs/promises';
import { build, type Rolldown } from 'vite';
import type { LiveViewsPage } from './pages/live-views';
import { report } from './report';

declare const page: LiveViewsPage;

const address = 'http://bench.localhost/';

/** Builds the page in the same way as the application. Returns its files by their names. */
async function buildPage(): Promise<Map<string, string | Buffer>> {
  const { output } = (await build({
    logLevel: 'error',
    build: { write: false, rollupOptions: { input: 'tests/bench/pages/live-views.ts' } },
  })) as Rolldown.RolldownOutput;
  const files = new Map<string, string | Buffer>(
    output.map((file) => [file.fileName, file.type === 'chunk' ? file.code : Buffer.from(file.source)]),
  );
  const names = [...files.keys()];
  const entry = output.find((file) => file.type === 'chunk' && file.isEntry)!.fileName;
  files.set(
    '',
    `<!doctype html><body>${names
      .filter((name) => name.endsWith('.css'))
      .map((name) => `<link rel="stylesheet" href="/${name}">`)
      .join('')}<script type="module" src="/${entry}"></script></body>`,
  );
  return files;
}

const files = await buildPage();

/** Opens the page without a server. */
async function openPage(): Promise<Page> {
  const browser = await chromium.launch({
    executablePath: process.env.TALVANE_BROWSER,
  });
  const opened = await browser.newPage({ viewport: { width: 1920, height: 1080 } });
  opened.on('pageerror', (error) => {
    console.error(error);
    process.exitCode = 1;
  });
  const types: Record<string, string> = { js: 'text/javascript', css: 'text/css', '': 'text/html' };
  await opened.route(`${address}**`, (route) => {
    const name = new URL(route.request().url()).pathname.slice(1);
    const contentType = types[name.split('.').at(-1)!];
    return files.has(name)
      ? route.fulfill({ contentType, body: files.get(name) })
      : route.fulfill({ status: 404 });
  });
  await opened.route(`${address}models/**`, async (route) =>
    route.fulfill({ body: await readFile(`public${new URL(route.request().url()).pathname}`) }),
  );
  await opened.goto(address);
  await opened.waitForFunction(() => 'page' in window);
  return opened;
}

async function measureLive(): Promise<void> {
  const live = await openPage();
  await live.evaluate(() => page.show());
  await live.evaluate(() => page.watchLive(5)); // until everything has been drawn once
  let maxFrames = 0;
  let shortestWait = Infinity;
  // The best round counts, because other programs can only slow the page down.
  for (let round = 0; round < 3; round++) {
    const { framesPerSecond, latencies } = await live.evaluate(() => page.watchLive(8));
    latencies.sort((a, b) => a - b);
    maxFrames = Math.max(maxFrames, framesPerSecond);
    shortestWait = Math.min(shortestWait, latencies[Math.floor(latencies.length * 0.95)]!);
  }
  report('frames drawn per second', maxFrames, 'frames', { atLeast: 50 });
  report('19 of 20 new values are on the screen within', shortestWait, 'ms', { atMost: 100 });
  await live.context().browser()!.close();
}

async function measureFrames(view: string, goal: number): Promise<void> {
  const live = await openPage();
  await live.evaluate((name) => page.show(name), view);
  await live.evaluate(() => page.watchLive(5)); // until everything has been drawn once
  let maxFrames = 0;
  for (let round = 0; round < 3 && maxFrames < goal; round++) {
    maxFrames = Math.max(maxFrames, (await live.evaluate(() => page.watchLive(4))).framesPerSecond);
  }
  report(`${view}: frames drawn per second`, maxFrames, 'frames', { atLeast: goal });
  const hold = await live.evaluate((name) => page.showAgain(name), view);
  report(`${view}: opened again, blocks the page for`, hold, 'ms', { atMost: 300 });
  await live.context().browser()!.close();
}

async function measureMemory(hours: number, view?: string, minutesToFull = 20): Promise<void> {
  const live = await openPage();
  const session = await live.context().newCDPSession(live);
  /** Script objects and the buffers behind typed arrays. */
  async function megabytes(): Promise<number> {
    for (let i = 0; i < 3; i++) await session.send('HeapProfiler.collectGarbage');
    const usage = (await session.send('Runtime.getHeapUsage')) as Record<string, number>;
    return (usage.usedSize! + (usage.backingStorageSize ?? 0)) / 1e6;
  }
  // Without a graphics card, each picture of a 3D model takes processor time. A small window keeps that time short.
  if (view) await live.setViewportSize({ width: 800, height: 400 });
  await live.evaluate(() => page.stopClock());
  await live.evaluate((name) => page.show(name), view);
  // After this time, every buffer has its final size: the charts show the last ten minutes.
  await live.evaluate((seconds) => page.passTime(seconds, 1), minutesToFull * 60);
  const before = await megabytes();
  await live.evaluate((seconds) => page.passTime(seconds, 20, true), hours * 3600);
  await live.evaluate(() => page.passTime(20 * 60, 1));
  const gained = (await megabytes()) - before;
  const name = view ?? 'cards and charts';
  console.log(`${name}: memory after the first minutes: ${before.toFixed(1)} MB`);
  report(`${name}: memory gained in ${hours} hours`, gained, 'MB', { atMost: 1 });
  await live.context().browser()!.close();
}

/** Minimum number of frames per second. Without a graphics card, the processor draws the 3D models, which is slow. */
const minFrames = {
  bottomTrack: 50,
  waterTrack: 50,
  currentProfile: 50,
  adcp: 50,
  altimeter: 50,
  imu: 10,
  magnetometer: 10,
  fastPressure: 50,
  ahrs: 10,
};
/** The dashboards of these views keep the newest 10,000 samples, at four samples per second. */
const profileViews = ['currentProfile', 'adcp'];

const wanted = process.argv.slice(2);
if (wanted.length === 0) {
  await measureLive();
  await measureMemory(24);
}
const views = Object.entries(minFrames).filter(([view]) => wanted.length === 0 || wanted.includes(view));
for (const [view, goal] of views) await measureFrames(view, goal);

/** Several views are measured at the same time, because a busy computer doesn't change their memory. */
async function measureNextMemory(): Promise<void> {
  const [view] = views.shift() ?? [];
  if (!view) return;
  await measureMemory(10, view, profileViews.includes(view) ? 60 : 20);
  await measureNextMemory();
}
await Promise.all([measureNextMemory(), measureNextMemory(), measureNextMemory()]);
process.exit();
