// Every card and twelve charts at once, of an instrument that sends all it can: how smooth they are, how soon a new
// value is on the screen, and what a day of it costs.
import { chromium, type Page } from '@playwright/test';
import { build, type Rolldown } from 'vite';
import type { LiveViewsPage } from './pages/live-views';

declare const page: LiveViewsPage;

const address = 'http://bench.localhost/';

function report(name: string, value: number, unit: string, goal: string, isReached: boolean): void {
  console.log(`${name}: ${value.toFixed(2)} ${unit} (goal ${goal})`);
  if (!isReached) process.exitCode = 1;
}

/** Builds the page as the application is built, and opens it without a server. */
async function openPage(): Promise<Page> {
  const { output } = (await build({
    logLevel: 'error',
    build: { write: false, rollupOptions: { input: 'tests/bench/pages/live-views.ts' } },
  })) as Rolldown.RolldownOutput;
  const files = new Map(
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

  const browser = await chromium.launch({
    executablePath: process.env.TALVANE_BROWSER ?? '/usr/bin/chromium',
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
  await opened.goto(address);
  await opened.waitForFunction(() => 'page' in window);
  return opened;
}

const live = await openPage();
await live.evaluate(() => page.show());
await live.evaluate(() => page.watchLive(5)); // everything has been drawn once
const { framesPerSecond, latencies } = await live.evaluate(() => page.watchLive(10));
await live.screenshot({ path: process.env.SCREENSHOT });
latencies.sort((a, b) => a - b);
console.log(latencies.length, latencies[0], latencies.at(-1));
const latency = latencies[Math.floor(latencies.length * 0.95)]!;
report('frames per second', framesPerSecond, '', '50 or more', framesPerSecond >= 50);
report('a new value is on the screen within', latency, 'ms', '100 or less', latency <= 100);
await live.context().browser()!.close();
process.exit();
