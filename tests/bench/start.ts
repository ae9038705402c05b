// Measures the time from `npm start` to the first screen, with everything installed and built.
import { Desktop } from '../e2e/desktop';
import { report } from './report';

const goalMs = 2000;
const rounds = 5;

const desktop = await Desktop.open();
const times: number[] = [];
for (let round = 0; round < rounds; round += 1) {
  const start = Date.now();
  const application = await desktop.start(['npm', 'start']);
  const page = await application.findPage();
  const shown = await page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const handlePaint = (list: { getEntriesByName(name: string): PerformanceEntry[] }) => {
          const [paint] = list.getEntriesByName('first-contentful-paint');
          if (paint) resolve(performance.timeOrigin + paint.startTime);
        };
        new PerformanceObserver(handlePaint).observe({ type: 'paint', buffered: true });
      }),
  );
  times.push(shown - start);
  await page.evaluate(() => windowBridge!.close());
  await application.ended;
}
await desktop.close();

// The first round doesn't count, because it creates the profile.
const time = times.slice(1).toSorted((first, second) => first - second)[Math.floor((rounds - 1) / 2)]!;
report('npm start to the first screen', time, 'ms', { atMost: goalMs });
process.exit();
