// Measures the log store with 200,000 records: opening, paging, filtering and deleting old records.
import type { LogStorePage } from './pages/log-store';
import { openPage } from './pages/open-page';
import { report } from './report';

declare const page: LogStorePage;

const goalMs = 500;
const blockedGoalMs = 100;

const { page: browserPage, close } = await openPage('log-store.ts');
await browserPage.evaluate(() => page.fill(200_000));
for (const { name, ms, blockedMs } of await browserPage.evaluate(() => page.measure())) {
  report(name, ms, 'ms', { atMost: goalMs });
  report(`${name}, page blocked`, blockedMs, 'ms', { atMost: blockedGoalMs });
}
await close();
