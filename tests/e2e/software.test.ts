/*
 * Drives the settings and the log viewer in a real browser. The first test changes a setting,
 * connects, resets everything and checks that the page is back in the state of a first visit. The
 * second needs no instrument: it writes log entries straight into IndexedDB and then works through
 * the viewer. Its checks build on each other, because each one relies on the filter, page and
 * order that the steps before it left.
 */
import { startInstrument } from '../instrument';
import { connect, expect, test } from './application';

test('a reset of the settings ends the connection, and the application starts as it did the first time', async ({
  browser,
  hostAddress,
}) => {
  const instrument = await startInstrument();
  // A page made directly from `browser` gets its own context with empty storage, so the release
  // dialog has to appear.
  const page = await browser.newPage();
  const releaseLog = page.getByRole('dialog').filter({ hasText: "What's New in Korvel Talvane?" });
  await page.goto(hostAddress);
  await releaseLog.getByRole('button', { name: 'Close' }).click();

  await page.getByRole('link', { name: 'connect' }).click();
  await page.getByLabel('Software').click();
  await page.getByRole('button', { name: 'Dark' }).click();
  // The reload shows that the dark setting was stored, not just applied to the open page.
  await page.reload();
  await expect(page.locator('body.body--dark')).toBeVisible();

  await connect(page, instrument.port);
  await expect(releaseLog).toBeHidden();
  await page.getByLabel('Software').click();
  await page.getByRole('button', { name: 'Reset software settings' }).click();
  await page.getByRole('button', { name: 'Reset settings' }).click();
  await releaseLog.getByRole('button', { name: 'Close' }).click();
  await expect(page.locator('body.body--dark')).toBeHidden();
  // Property access gives undefined for a key that is absent, whereas `getItem` would give null.
  expect(await page.evaluate(() => localStorage.talvanePersistentConnectionStore)).toBeUndefined();
  await page.getByRole('button', { name: 'View application logs' }).click();
  // The newest entry comes first, so these two rows show that the connection ended before the
  // reset was logged.
  await expect(page.locator('#LogTable tbody tr').first()).toContainText('Software settings reset');
  await expect(page.locator('#LogTable tbody tr').nth(1)).toContainText('Disconnected');

  await page.close();
  await instrument.stop();
});

test('the log viewer pages, sorts, filters and clears the log', async ({ page }) => {
  await page.goto('/#/software');
  await page.getByRole('heading', { name: 'Reset' }).waitFor();
  // Opening without a version would create an empty database if there were none, and the
  // transaction on `logs` would fail. The page is therefore up before this runs.
  await page.evaluate(async () => {
    const opening = indexedDB.open('korvel-talvane-db');
    await new Promise((resolve) => (opening.onsuccess = resolve));
    const writing = opening.result.transaction('logs', 'readwrite');
    for (let number = 1; number <= 40; number += 1) {
      // Entries 18 to 40 are errors, so the filter leaves 23: two pages of ten and a last page of
      // three.
      const failed = number > 17;
      writing.objectStore('logs').add({
        level: failed ? 'ERROR' : 'INFO',
        code: failed ? 1510 : 51,
        message: `Entry ${number}`,
        when: new Date(Date.now() + number),
        instrumentInfo: { serialNumber: 300_000 + number },
      });
    }
    // Waits for the commit, so that the viewer can read all entries.
    await new Promise((resolve) => (writing.oncomplete = resolve));
    opening.result.close();
  });

  await page.getByRole('button', { name: 'View application logs' }).click();
  const rows = page.getByRole('dialog', { name: 'Software logs' }).locator('#LogTable tbody tr');
  await expect(rows.first()).toContainText('Entry 40');
  await page.getByLabel('Log level').click();
  await page.getByRole('option', { name: 'ERROR' }).click();
  await expect(page.getByText('1–10 of 23')).toBeVisible();
  await page.getByRole('button', { name: 'Last page' }).click();
  await expect(rows).toHaveCount(3);
  await page.getByText('When').click();
  // Entry 18 is the oldest error. It leads only if the order is now ascending and the view is back
  // on the first page, because the last page would start with entry 38.
  await expect(rows.first()).toContainText(/ERROR1510Entry 18/);

  await rows.first().click();
  await expect(page.getByText('serialNumber: 300018')).toBeVisible();
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: 'Clear log' }).click();
  const question = page.getByRole('dialog').filter({ hasText: 'Do you want to clear the local logs?' });
  // The viewer has a button of the same name, so the search is limited to the question.
  await question.getByRole('button', { name: 'Clear log' }).click();
  await expect(page.getByText('No application logs found')).toBeVisible();
});
