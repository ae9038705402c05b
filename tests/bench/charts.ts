// Measures how fast charts are drawn, compared with uPlot for the same data in the same run, and how much
// memory a live chart gains in a month.
import { openPage } from './pages/open-page';
import type { ChartsPage } from './pages/charts';
import { report } from './report';

declare const page: ChartsPage;

const { page: browserPage, close } = await openPage('charts.ts');
browserPage.on('pageerror', (error) => {
  console.error(error);
  process.exitCode = 1;
});

const large = await browserPage.evaluate(() =>
  page.race({ width: 1200, height: 800, charts: 1, series: 36, points: 12_000 }),
);
console.log(`uPlot, 36 series of 12,000 points: ${large.uPlot.toFixed(2)} ms`);
report('36 series of 12,000 points', large.kit, 'ms', { atMost: large.uPlot / 2 });

const sparse = await browserPage.evaluate(() =>
  page.race({ width: 1200, height: 800, charts: 1, series: 36, points: 1_000 }),
);
console.log(`uPlot, 36 series of 1,000 points: ${sparse.uPlot.toFixed(2)} ms`);
report('36 series of 1,000 points', sparse.kit, 'ms', { atMost: sparse.uPlot });

const many = await browserPage.evaluate(() =>
  page.race({ width: 300, height: 200, charts: 16, series: 3, points: 3_000 }),
);
console.log(`uPlot, 16 charts: ${many.uPlot.toFixed(2)} ms`);
report('16 live charts, one redraw of all', many.kit, 'ms', { atMost: Math.min(25, many.uPlot) });

const long = await browserPage.evaluate(() => page.raceLong(5_000_000));
console.log(
  `uPlot, 5,000,000 points: loading ${long.load.uPlot.toFixed(2)} ms, deep zoom ${long.zoom.uPlot.toFixed(2)} ms`,
);
report('loading 5,000,000 points', long.load.kit, 'ms', { atMost: long.load.uPlot * 1.5 });
report('a deep zoom into 5,000,000 points', long.zoom.kit, 'ms', { atMost: long.zoom.uPlot * 1.2 });

const thin = { color: '#2f7ed8', width: 1 };
const hovered = { stroke: thin, highlightsOnHover: true };
const filled = { stroke: thin, areaColor: 'rgba(47, 126, 216, 0.35)' };
const dots = { stroke: null, pointColor: '#2f7ed8', pointSize: 3 };
const drawings = [
  ['a move of the mouse along 1,000,000 noisy samples', 'noise', 1_000_000, hovered, 'move', 8],
  ['a filled area of 200,000 noisy samples', 'noise', 200_000, filled, 'redraw', 30],
  ['a track of 200,000 points', 'track', 200_000, { stroke: thin }, 'redraw', 50],
  ['one more point of a track', 'track', 200_000, { stroke: thin }, 'append', 4],
  ['a scatter of 200,000 points', 'scatter', 200_000, dots, 'redraw', 50],
  ['one more point of a scatter', 'scatter', 200_000, dots, 'append', 4],
] as const;
for (const [name, shape, points, look, step, goal] of drawings) {
  const time = await browserPage.evaluate((drawing) => page.measure(drawing), { shape, points, look, step });
  report(name, time, 'ms', { atMost: goal });
}

const session = await browserPage.context().newCDPSession(browserPage);
/** Script objects and the buffers behind typed arrays. */
async function megabytes(): Promise<number> {
  await session.send('HeapProfiler.collectGarbage');
  const usage = (await session.send('Runtime.getHeapUsage')) as Record<string, number>;
  return (usage.usedSize! + (usage.backingStorageSize ?? 0)) / 1e6;
}

const DAY = 86_400;
await browserPage.evaluate(() => page.startLiveChart());
await browserPage.evaluate((day) => page.feed(0, day / 8, 10, 60), DAY);
const before = await megabytes();
await browserPage.evaluate((day) => page.feed(day, 30 * day, 1, 600), DAY);
report('memory gained by a live chart in a month', (await megabytes()) - before, 'MB', { atMost: 1 });

await browserPage.evaluate(() => page.hideLiveChart());
await browserPage.waitForTimeout(200);
// A frame that was requested before the chart was hidden.
await browserPage.evaluate((day) => page.feed(39 * day, 1, 10, 1), DAY);
const drawn = await browserPage.evaluate((day) => page.feed(40 * day, 1000, 10, 1), DAY);
report('frames requested by a hidden live chart', drawn, 'frames', { atMost: 0 });
await browserPage.evaluate(() => page.endLiveChart());

await close();
