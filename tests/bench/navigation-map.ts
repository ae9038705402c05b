// Measures how long the map takes for a new position, at the beginning and after ten hours of measuring, and
// how much memory the positions take.
import type { NavigationMapPage } from './pages/navigation-map';
import { openPage } from './pages/open-page';
import { report } from './report';

declare const page: NavigationMapPage;

const { page: browserPage, close } = await openPage('navigation-map.ts');
browserPage.on('pageerror', (error) => {
  console.error(error);
  process.exitCode = 1;
});
const session = await browserPage.context().newCDPSession(browserPage);
/** Script objects and the buffers behind typed arrays. */
async function megabytes(): Promise<number> {
  for (let i = 0; i < 3; i++) await session.send('HeapProfiler.collectGarbage');
  const usage = (await session.send('Runtime.getHeapUsage')) as Record<string, number>;
  return (usage.usedSize! + (usage.backingStorageSize ?? 0)) / 1e6;
}

async function measure(name: string): Promise<void> {
  const times = await browserPage.evaluate(() => page.measure(300));
  const median = times.sort((a, b) => a - b)[times.length >> 1]!;
  report(`new position on the map ${name}`, median, 'ms', { atMost: 5 });
}
const addUpTo = (total: number) => browserPage.evaluate((count) => page.addUpTo(count), total);

/**
 * Number of positions in one hour. Live values are published ten times a second, even if the instrument sends
 * more.
 */
const HOUR = 36_000;

await browserPage.evaluate(() => page.showSurvey());
await measure('at the beginning');
await addUpTo(HOUR);
await measure('after an hour');
const before = await megabytes();
await addUpTo(10 * HOUR);
await measure('after ten hours');
report('memory gained in nine hours', (await megabytes()) - before, 'MB', { atMost: 1 });
report('a step of a pan after ten hours', await browserPage.evaluate(() => page.measurePan()), 'ms', {
  atMost: 50,
});

await close();
