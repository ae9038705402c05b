// Measures scans and conversions in the browser's workers: how long they take, and how smoothly the page runs
// in the meantime.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { writeRecording } from '../conversion/recording';
import type { ConversionPage } from './pages/conversion';
import { openPage } from './pages/open-page';
import { report } from './report';
import { bundleForPage } from '../bundle';

declare const page: ConversionPage;

const rounds = 5;
const filesOf5Gb = 25;

const median = (values: readonly number[]) => values.toSorted((a, b) => a - b)[values.length >> 1];

const folder = mkdtempSync(path.join(tmpdir(), 'conversion-'));
const { page: browserPage, close } = await openPage('conversion.ts');
try {
  const file = path.join(folder, 'dive.talvane');
  writeRecording(file, 200e6);
  const program = await bundleForPage('tests/bench/pages/conversion.worker.ts');
  await browserPage.evaluate((program) => page.useWorker(program), program);
  await browserPage.evaluate(() =>
    document.body.append(Object.assign(document.createElement('input'), { type: 'file' })),
  );
  await browserPage.setInputFiles('input', file);

  const reading: number[] = [];
  const scanning: number[] = [];
  for (let round = 0; round < rounds; round++) {
    reading.push((await browserPage.evaluate(() => page.measure('read', 1))).ms);
    scanning.push((await browserPage.evaluate(() => page.measure('scan', 1))).ms);
  }
  report('scan', median(scanning) / median(reading), 'times reading with a checksum pass', { atMost: 1.5 });

  for (const kind of ['scan', 'convert'] as const) {
    const { ms, reports, longestFrame } = await browserPage.evaluate(
      ([kind, count]) => page.measure(kind, count),
      [kind, filesOf5Gb] as const,
    );
    console.log(`${kind} 5 GB: ${(ms / 1000).toFixed(1)} s, ${reports} reports`);
    report(`${kind} 5 GB, longest frame of the page`, longestFrame, 'ms', { atMost: 50 });
  }
  for (const format of ['CSV', 'Zip', 'Matlab'] as const) {
    const { ms, ending, size } = await browserPage.evaluate(([format, count]) => page.cancel(count, format), [
      format,
      filesOf5Gb,
    ] as const);
    if (ending !== 'AbortError' || size > 0) throw new Error(`${format}: ${ending}, ${size} bytes are left`);
    report(`cancel a conversion to ${format}`, ms, 'ms', { atMost: 200 });
  }
} finally {
  await close();
  rmSync(folder, { recursive: true });
}
