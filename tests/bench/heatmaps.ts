// Measures how fast a growing heatmap adds a column, and how much memory a month of spectra takes.
import { openPage } from './pages/open-page';
import type { HeatmapsPage } from './pages/heatmaps';
import { report } from './report';

declare const page: HeatmapsPage;

const { page: browserPage, close } = await openPage('heatmaps.ts');
browserPage.on('pageerror', (error) => {
  console.error(error);
  process.exitCode = 1;
});

const rounds = await browserPage.evaluate(() => [1, 2, 3, 4, 5].map(() => page.measureColumns(1000)));
// The fastest round counts, because other programs can only add time.
const columnTime = Math.min(...rounds.map((times) => times.sort((a, b) => a - b)[times.length >> 1]!));
report('new column of a heatmap of 1,000 x 1,000 cells', columnTime, 'ms', { atMost: 2 });

const session = await browserPage.context().newCDPSession(browserPage);
/** Script objects and the buffers behind typed arrays. */
async function megabytes(): Promise<number> {
  await session.send('HeapProfiler.collectGarbage');
  const usage = (await session.send('Runtime.getHeapUsage')) as Record<string, number>;
  return (usage.usedSize! + (usage.backingStorageSize ?? 0)) / 1e6;
}

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const empty = await megabytes();
// Memory depends on the number of spectra, not on their rate. With one spectrum a minute, a month can be
// simulated in reasonable time.
await browserPage.evaluate((day) => page.addSpectra(0, 10 * 1440, day / 1440), DAY);
const afterTenDays = await megabytes();
const perSpectrum = await browserPage.evaluate(
  (day) => page.addSpectra(10 * day, 20 * 1440, day / 1440),
  DAY,
);
const afterMonth = await megabytes();
report('memory of a month of spectra', afterMonth - empty, 'MB', { atMost: 200 });
report('memory gained in its last twenty days', afterMonth - afterTenDays, 'MB', { atMost: 2 });
report('time for a new spectrum, with a full history', perSpectrum, 'ms', { atMost: 5 });

await close();
