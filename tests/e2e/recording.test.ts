import { chromium, type BrowserContext, type Page } from '@playwright/test';
import { mkdtemp, rm } from 'node:fs/promises';
import { createConnection } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { readDatasets } from '../../src/records/files';
import { startGnssReceiver, startInstrument } from '../instrument';
import { connect, expect, readJournalSize, skipReleaseLog, test } from './application';

/** Replaces the file picker and the user: returns one private file for each kind of file. */
function pickPrivateFile() {
  const showSaveFilePicker = async ({ suggestedName }: { suggestedName: string }) => {
    const folder = await navigator.storage.getDirectory();
    return folder.getFileHandle(`picked${suggestedName.slice(suggestedName.lastIndexOf('.'))}`, {
      create: true,
    });
  };
  Object.assign(globalThis, { showSaveFilePicker });
}

async function openPage(context: BrowserContext, address: string): Promise<Page> {
  await context.addInitScript(pickPrivateFile);
  await skipReleaseLog(context);
  const page = await context.newPage();
  await page.goto(address);
  return page;
}

async function readPickedFile(page: Page, ending = '.talvane'): Promise<Uint8Array<ArrayBuffer>> {
  const bytes = await page.evaluate(async (name) => {
    const folder = await navigator.storage.getDirectory();
    const file = await (await folder.getFileHandle(name)).getFile();
    return [...new Uint8Array(await file.arrayBuffer())];
  }, `picked${ending}`);
  return Uint8Array.from(bytes);
}

/** Returns the times of the records, all of which must be valid. */
async function recordTimes(bytes: Uint8Array<ArrayBuffer>): Promise<number[]> {
  const times: number[] = [];
  for await (const { dataset } of readDatasets(new Blob([bytes]).stream())) {
    expect(dataset.isValid).toBe(true);
    if ('dateTime' in dataset) times.push(Number(dataset.dateTime));
  }
  return times;
}

const decode = (bytes: Uint8Array) => new TextDecoder().decode(bytes);

/** Connects to a receiver on this machine, and saves its data. */
async function saveGnssData(page: Page, port: number): Promise<void> {
  await page.getByRole('button', { name: 'External GNSS' }).click();
  const menu = page.locator('.gnss-logger');
  await menu.getByRole('tab', { name: 'Network' }).click();
  await menu.getByLabel('IP address').fill('127.0.0.1');
  await menu.getByLabel('Port number').fill(String(port));
  await menu.getByRole('button', { name: 'Connect GNSS' }).click();
  await menu.getByText('Save data to file').click();
  await page.keyboard.press('Enter'); // pressed twice in the file picker
  await expect(menu.getByText('Real Time Kinematic (4)')).toBeVisible();
}

/** A second tab offers an interrupted recording, but not those that are still running in the first tab, which are older. */
async function expectNoOfferOfRunning(context: BrowserContext, first: Page): Promise<void> {
  await first.evaluate(async () => {
    const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('recordings');
    const inTheFuture = await folder.getFileHandle(`${Date.UTC(2200, 6)}.talvane`, { create: true });
    const file = await inTheFuture.createWritable();
    await file.write('data');
    await file.close();
  });
  const second = await openPage(context, first.url());
  const offer = second.getByRole('dialog').filter({ hasText: 'Unsaved recording' });
  await expect(offer).toContainText('2200'); // the oldest one is offered first
  await offer.getByText('Delete it').click();
  await offer.getByRole('button', { name: 'OK' }).click();
  await expect(offer).toBeHidden();
  await second.close();
}

test('a recording that is interrupted by a browser crash is offered at the next start', async ({
  hostAddress,
}) => {
  const instrument = await startInstrument();
  const receiver = await startGnssReceiver({ rate: 5 });
  const profile = await mkdtemp(path.join(tmpdir(), 'talvane-'));
  const options = { executablePath: process.env.TALVANE_BROWSER };

  const before = await chromium.launchPersistentContext(profile, options);
  let page = await openPage(before, hostAddress);
  await connect(page, instrument.port);
  // A second client receives the same data, and notes the time at which it arrives.
  const received: { at: number; bytes: Buffer }[] = [];
  const listener = createConnection(instrument.dataPort, '127.0.0.1');
  listener.on('data', (bytes) => received.push({ at: Date.now(), bytes }));

  await page.getByRole('button', { name: 'Play' }).click();
  await page.getByRole('button', { name: 'Record' }).click();
  await page.keyboard.press('Enter'); // pressed twice in the file picker
  await saveGnssData(page, receiver.port);
  await expect.poll(() => readJournalSize(page, '.talvane')).toBeGreaterThan(30_000); // two seconds of a measurement
  await expect.poll(() => readJournalSize(page, '.txt')).toBeGreaterThan(1000);
  await expectNoOfferOfRunning(before, page);
  const secondBeforeDeath = Date.now() - 1000;
  const session = await before.newCDPSession(page);
  await Promise.all([before.waitForEvent('close'), session.send('Browser.crash').catch(() => {})]);

  const after = await chromium.launchPersistentContext(profile, options);
  page = await openPage(after, hostAddress);
  await expect(page.getByText('Unsaved recording')).toBeVisible();
  // The question needs an answer, whatever page opens behind it.
  await page.evaluate(() => (location.hash = '#/support'));
  await expect(page.getByText('Social Media')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect.poll(async () => (await readPickedFile(page)).length).toBeGreaterThan(0);

  const saved = await recordTimes(await readPickedFile(page));
  const receivedInTime = received.filter(({ at }) => at < secondBeforeDeath).map(({ bytes }) => bytes);
  const needed = await recordTimes(new Uint8Array(Buffer.concat(receivedInTime)));
  expect(saved.at(-1)).toBeGreaterThanOrEqual(needed.at(-1)!);

  const leftovers = page.getByRole('dialog').filter({ hasText: 'picked.talvane.crswap' });
  await expect(leftovers).not.toContainText('if it is empty'); // the file now contains the dive
  await leftovers.getByRole('button', { name: 'OK' }).click();
  const gnss = page.getByRole('dialog').filter({ hasText: 'A recording of GNSS data' });
  await gnss.getByRole('button', { name: 'OK' }).click();
  await expect.poll(async () => decode(await readPickedFile(page, '.txt'))).toContain('$GPGGA');

  listener.destroy();
  await after.close();
  await rm(profile, { recursive: true });
  await Promise.all([instrument.stop(), receiver.stop()]);
});

test('a download that is interrupted by a browser crash is reported at the next start', async ({
  hostAddress,
}) => {
  const instrument = await startInstrument({ largeFile: 300_000_000 });
  instrument.faults.bytesPerSecond = 1_000_000;
  const profile = await mkdtemp(path.join(tmpdir(), 'talvane-'));
  const options = { executablePath: process.env.TALVANE_BROWSER };

  const before = await chromium.launchPersistentContext(profile, options);
  let page = await openPage(before, hostAddress);
  await connect(page, instrument.port);
  await page.goto(new URL('#/fileDownload', page.url()).href);
  await page.getByRole('cell', { name: '286.1 MB' }).click();
  await page.getByRole('button', { name: 'save recorder data' }).click();
  await expect(page.getByRole('button', { name: 'cancel' })).toBeVisible();
  const another = await openPage(before, hostAddress);
  await another.locator('.q-layout').waitFor();
  const notice = 'The application closed before "picked.talvane" was complete';
  await expect(another.getByText(notice)).toBeHidden(); // the download is still running
  const session = await before.newCDPSession(page);
  await Promise.all([before.waitForEvent('close'), session.send('Browser.crash').catch(() => {})]);

  const after = await chromium.launchPersistentContext(profile, options);
  page = await openPage(after, hostAddress);
  await expect(page.getByText(notice)).toBeVisible();
  await page.reload();
  await page.locator('.q-layout').waitFor();
  await expect(page.getByText(notice)).toBeHidden();

  await after.close();
  await rm(profile, { recursive: true });
  await instrument.stop();
});
