/*
 * Takes one browser page through a working day with a simulated instrument on a serial line:
 * connect, change a setting, record, calibrate and download a file. The faults set at the start
 * stay in force, so each of these steps has to succeed in spite of damaged data. Results are
 * compared on both sides, as the page shows them and as the instrument object holds them. The
 * recording and the download are both read from the stored file "picked", so the recording has to
 * be checked before the download starts. The notices are collected inside the page from before the
 * connection and compared at the end.
 */
import type { Page } from '@playwright/test';
import { rm, symlink } from 'node:fs/promises';
import { readDatasets } from '../../src/records/files';
import { startInstrument } from '../instrument';
import { connectSerial, expect, expectErrors, standInForPickers, test } from './application';

/**
 * Without exact, Playwright ignores case and accepts parts of a name, so "Set" would also match
 * "Setup".
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * Only the part after # changes, so the browser does not load the page again. A full load would
 * end the connection and lose the collected notices.
 */
const openPage = (page: Page, route: string) => page.goto(new URL(`#/${route}`, page.url()).href);

/** Stores the text of every notice that the user sees. Runs in the page. */
function collectNotices(): void {
  const notices: string[] = [];
  // The observer runs at every change of the document, while a notice stays for a while.
  // Remembering the elements stores each one once, yet two elements with the same text are both
  // stored.
  const seen = new WeakSet<Element>();
  new MutationObserver(() => {
    for (const notice of document.querySelectorAll('.q-notification__message')) {
      if (seen.has(notice)) continue;
      seen.add(notice);
      notices.push(notice.textContent);
    }
  }).observe(document, { childList: true, subtree: true });
  // The test can't reach local variables of the page, so the list is put where a later evaluate
  // finds it.
  Object.assign(globalThis, { notices });
}

/**
 * Returns the content of the file "picked" from the page's private storage. The bytes leave the
 * page as a plain array of numbers and are packed again here.
 */
async function readPickedFile(page: Page): Promise<Uint8Array<ArrayBuffer>> {
  const bytes = await page.evaluate(async () => {
    const folder = await navigator.storage.getDirectory();
    const file = await (await folder.getFileHandle('picked')).getFile();
    return [...new Uint8Array(await file.arrayBuffer())];
  });
  return Uint8Array.from(bytes);
}

test("a day's tasks succeed over a serial line that damages records", async ({
  hostedPage: page,
  serialPortPath,
}) => {
  expectErrors(page, 'DOWNLOAD: Timed out', 'The instrument sent more data than requested'); // damaged parts
  const instrument = await startInstrument({ serial: true });
  const { talvane, faults } = instrument;
  Object.assign(faults, {
    foreignSerialNumberEvery: 5,
    wrongDataChecksumEvery: 50,
    wrongHeaderChecksumEvery: 70,
    damagedPartEvery: 5,
    cutsLastRecord: true,
  });
  // The link has to exist before connectSerial is given its path.
  await symlink(instrument.serialPath, serialPortPath);
  await page.evaluate(standInForPickers);
  await page.evaluate(collectNotices);

  await page.getByRole('link', { name: 'connect' }).click();
  await connectSerial(page, serialPortPath);
  const status = page.locator('.info-bar');
  await expect(status).toContainText('SN 300000');

  await openPage(page, 'setup');
  await page.getByRole('tab', { name: 'Configuration' }).click();
  await page.getByLabel('GNSS lever arm X').fill('2.5');
  await button(page, 'Set').click();
  await expect(page.getByText('In sync with instrument')).toBeVisible();
  expect(talvane.settings.value('GNSS', 'LX')).toBe(2.5);

  await button(page, 'Play').click();
  await button(page, 'Record').click();
  await expect(page.getByRole('button', { name: 'Record', pressed: true })).toBeVisible();
  // Read while the recording runs, as the starting point of the wait. If it is 3, the poll ends
  // once the measurement has passed 18 seconds.
  const { seconds } = talvane.measurement!;
  await expect.poll(() => talvane.measurement?.seconds).toBeGreaterThan(seconds + 15);
  await expect(page.getByRole('button', { name: 'Record', pressed: true })).toBeVisible();
  await button(page, 'Stop').click();
  await expect(button(page, 'Play')).toBeEnabled();
  const times: number[] = [];
  for await (const { dataset } of readDatasets(new Blob([await readPickedFile(page)]).stream())) {
    // Damaged records are left out, since a wrong time at either end would falsify the span.
    if (dataset.isValid && 'dateTime' in dataset) times.push(Number(dataset.dateTime));
  }
  // One second less than the wait above, as the first and last valid records need not lie at its
  // very ends. Without a valid record the difference is NaN, and the check fails.
  expect(times.at(-1)! - times[0]!).toBeGreaterThan(14_000);

  await openPage(page, 'onlineCalibration');
  await page.locator('.k-page').getByRole('button', { name: 'Start', exact: true }).click();
  await expect(page.getByText(/Directions covered\s*[1-9]/)).toBeVisible();
  await page.locator('.k-page').getByRole('button', { name: 'Stop', exact: true }).click();
  await page.getByText('Save calibration').click();
  await expect.poll(() => instrument.commands.at(-1)).toBe('SAVE,MAGCAL');

  await openPage(page, 'fileDownload');
  // The file with the most sensor data is the one recorded above. It has to be the same file as
  // the row clicked below, because the two are compared byte by byte.
  const dive = talvane.recorder.files.reduce((one, other) =>
    other.sensor.length > one.sensor.length ? other : one,
  );
  await page.getByRole('table').getByRole('row').nth(2).click(); // the newest file is from the calibration
  await button(page, 'save recorder data').click();
  await expect(page.getByText('Received: ')).toBeVisible();
  const downloaded = Buffer.from(await readPickedFile(page));
  const sensorData = dive.sensor.subarray(0, dive.sensor.length);
  expect(downloaded.subarray(-sensorData.length).equals(sensorData)).toBe(true);
  // The configuration takes half its length in the download: a length of 400 and 1,000 bytes of
  // sensor data would give 1,200 bytes.
  expect(downloaded.length).toBe(dive.configuration.length / 2 + sensorData.length);

  // Records with a foreign serial number have arrived all day and must not have replaced the
  // number shown.
  await expect(status).toContainText('SN 300000');
  const notices = await page.evaluate(() => (globalThis as unknown as { notices: string[] }).notices);
  // Equal notices within a few seconds are shown as one, so repetitions don't count.
  expect([...new Set(notices)]).toEqual([
    'Instrument connected',
    'Setup settings updated',
    'Receiving data from instrument',
    expect.stringMatching(/^Checksum failed for/), // only the first damaged record is reported immediately
    expect.stringMatching(/^The recording was saved to picked \(\d+\.\d KB\)$/),
    'Instrument stopped',
  ]);

  await rm(serialPortPath);
  await instrument.stop();
});
