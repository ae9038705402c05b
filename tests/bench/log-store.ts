// The log store with 200,000 records in it: opening, paging, filtering and ageing out.
import type { LogStorePage } from './pages/log-store';
import { openPage } from './pages/open-page';

declare const page: LogStorePage;

const goalMs = 500;
const blockedGoalMs = 100;

const { page: browserPage, close } = await openPage('log-store.ts');
await browserPage.evaluate(() => page.fill(200_000));
for (const { name, ms, blockedMs } of await browserPage.evaluate(() => page.measure())) {
  console.log(`${name}: ${ms.toFixed(0)} ms (goal ${goalMs} or less)`);
  console.log(`${name}, page blocked: ${blockedMs.toFixed(0)} ms (goal ${blockedGoalMs} or less)`);
  if (ms > goalMs || blockedMs > blockedGoalMs) process.exitCode = 1;
}
await close();
