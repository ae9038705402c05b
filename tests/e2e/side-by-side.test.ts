/*
 * Tests what happens to long work when something else ends or interferes: leaving the page,
 * reloading it, disconnecting, or the end of the host process that serves it. Each test slows or
 * enlarges the work so that it is still running when the disturbance comes. The last two tests
 * share one body, which takes the function that starts the work and the smallest size that the
 * saved file may have.
 */
import type { Page, TestInfo } from '@playwright/test';
import { once } from 'node:events';
import { writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { crc32 } from 'node:zlib';
import { buildFirmwareBundle, buildText, startInstrument } from '../instrument';
import {
  connect,
  expect,
  expectErrors,
  readJournalSize,
  standInForPickers,
  startHost,
  test,
} from './application';

/**
 * Gives the four bytes of a number in the byte order of the machine, for the length and checksum
 * around each packed record.
 */
const uint32 = (value: number) => Buffer.from(Uint32Array.of(value).buffer);

test('the user cannot leave a running upgrade, and after a reload its page explains the consequences', async ({
  hostedPage: page,
}) => {
  expectErrors(page, 'Retry connect failed');
  // The restart takes 50 minutes, so the upgrade stays at the verification for the whole test.
  const instrument = await startInstrument({ files: 0, restartMs: 3_000_000 });
  await connect(page, instrument.port);
  await page.goto(new URL('#/maintenance', page.url()).href);
  await page.locator('input[type=file]').setInputFiles({
    name: 'Talvane-v5.1.0-7.zip',
    mimeType: 'application/zip',
    buffer: Buffer.from(buildFirmwareBundle('5.1.0-7', '13_1')),
  });
  await page.getByRole('button', { name: 'Start', exact: true }).click();
  const verifying = page.getByText('now verifying the new firmware file');
  await expect(verifying).toBeVisible();
  await expect(page.getByLabel('Start page')).toBeDisabled();
  // The way back, another address and the reload key are tried in turn, and the page must stay
  // where it is.
  await page.evaluate(() => history.back());
  await page.evaluate(() => (location.hash = '#/connection'));
  await page.keyboard.press('F5');
  await expect(verifying).toBeVisible();
  expect(page.url()).toContain('#/maintenance');

  // Has to be registered before the reload, which waits for an answer to the dialog. Accepting it
  // lets the reload go ahead.
  page.on('dialog', (dialog) => dialog.accept()); // the browser's own dialog
  const advice = page.getByText('The new firmware was not verified.');
  await page.reload();
  await expect(advice).toBeVisible();
  await page.getByRole('link', { name: 'Software' }).click();
  await expect(advice).toBeHidden();
  // This reload starts from the Software page, yet it has to lead back to the advice.
  await page.reload();
  await expect(advice).toBeVisible();
  await page.getByRole('link', { name: 'Connection' }).click();
  await page.getByRole('button', { name: 'Connect', exact: true }).click();
  // The instrument is still restarting, so the connection fails. The failed attempt must not
  // remove the advice.
  await expect(page.getByText('Aborting connection')).toBeVisible();
  await page.getByRole('link', { name: 'Maintenance' }).click();
  await expect(advice).toBeVisible();
  await instrument.stop();
});

test('before a disconnect or a reset of the settings, the user is warned about an interrupted download', async ({
  hostedPage: page,
}) => {
  expectErrors(page, 'The connection is closed', 'NotConnectedError', 'downloading file');
  // The table shows this size as 286.1 MB, which is 300,000,000 / 1,048,576. At 1,000,000 bytes
  // per second the download takes five minutes and outlasts the test.
  const instrument = await startInstrument({ largeFile: 300_000_000 });
  instrument.faults.bytesPerSecond = 1_000_000;
  await page.evaluate(standInForPickers);
  await connect(page, instrument.port);
  await page.goto(new URL('#/fileDownload', page.url()).href);
  await page.getByRole('cell', { name: '286.1 MB' }).click();
  await page.getByRole('button', { name: 'save recorder data' }).click();
  // An exact name respects case, so this does not match the "cancel" button of the download.
  const cancel = page.getByRole('button', { name: 'Cancel', exact: true });
  await expect(page.getByRole('button', { name: 'cancel' })).toBeVisible();

  await page.getByRole('button', { name: 'Disconnect' }).click();
  const loss = page.getByText('A file is being downloaded from the recorder. This will be interrupted.');
  await expect(loss).toBeVisible();
  await cancel.last().click();
  await page.getByLabel('Software').click();
  await page.getByRole('button', { name: 'Reset software settings' }).click();
  await expect(loss).toBeVisible();
  await cancel.click();
  await page.getByRole('button', { name: 'Disconnect' }).click();
  await expect(loss).toBeVisible();
  // The connection breaks while the question is still open, which makes its warning obsolete.
  instrument.dropLinks();
  await page.getByRole('button', { name: 'Yes, reconnect' }).click();
  const status = page.locator('.info-bar');
  await expect(status).toContainText('SN 300000');
  // If the dialog stayed open, its "Disconnect" button would end the new connection.
  await expect(page.getByRole('dialog')).toBeHidden();

  await page.goto(new URL('#/fileDownload', page.url()).href);
  await page.getByRole('cell', { name: '286.1 MB' }).click();
  await page.getByRole('button', { name: 'save recorder data' }).click();
  await page.getByRole('button', { name: 'Disconnect' }).click();
  // The page has a button of the same name behind the dialog, so the search is limited to the
  // dialog.
  await page.getByRole('dialog').getByRole('button', { name: 'Disconnect' }).click();
  await expect(status).toContainText('Not connected');
  await instrument.stop();
});

async function startRecording(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Play' }).click();
  await page.getByRole('button', { name: 'Record' }).click();
  // Waits for the first stored data, so that there is something to complete when the host ends.
  await expect.poll(() => readJournalSize(page)).toBeGreaterThan(0);
}

/**
 * Also sets the least size of the result: 600 records of 60,000 characters make 36,000,000 bytes.
 */
const CONVERTED_RECORDS = 600;

/** Starts a conversion that takes a while. */
async function startConversion(page: Page, testInfo: TestInfo): Promise<void> {
  const record = buildText('x'.repeat(60_000));
  // A packed record is its length, the record itself and its CRC-32. The file starts with one bare
  // record, followed by the packed ones.
  const packed = Buffer.concat([uint32(record.length), record, uint32(crc32(record))]);
  const debugRecording = testInfo.outputPath('a.debug.talvane');
  await writeFile(
    debugRecording,
    Buffer.concat([record, ...Array.from({ length: CONVERTED_RECORDS }, () => packed)]),
  );
  await page.goto(new URL('#/fileConversion', page.url()).href);
  await page.locator('input[type=file]').setInputFiles(debugRecording);
  await page.getByRole('button', { name: 'Convert to talvane binary' }).click();
  // Returns once the progress bar shows, so the conversion is under way when the host is stopped.
  await expect(page.getByRole('progressbar')).toBeVisible();
}

for (const { work, start, minBytes } of [
  { work: 'recording', start: startRecording, minBytes: 1 },
  { work: 'conversion', start: startConversion, minBytes: CONVERTED_RECORDS * 60_000 },
]) {
  test(`after its host has ended, a page completes a ${work} and loads nothing more`, async ({
    page,
  }, testInfo) => {
    // The test starts its own host, because it has to end that process later.
    const { host, address } = await startHost();
    const instrument = await startInstrument();
    // Registered before the page is opened, so that it runs ahead of the application's own
    // scripts.
    await page.addInitScript(standInForPickers);
    await page.goto(address);
    await connect(page, instrument.port);
    await start(page, testInfo);

    host.kill();
    // The port is free only after the process has exited, and the server below needs the same
    // port.
    await once(host, 'exit');
    const requests: string[] = [];
    // Takes over the address of the ended host and notes every request. Whatever the page still
    // tried to load would arrive here.
    const stranger = createServer((request, response) => {
      requests.push(request.url!);
      response.end();
    });
    await once(stranger.listen(Number(new URL(address).port), '127.0.0.1'), 'listening');
    // Before the page has noticed the end of its host, a click could still open another page.
    await expect(page.getByRole('heading', { name: 'The application has stopped' })).toBeVisible();
    await page.keyboard.press('Escape');
    await page.mouse.click(100, 230); // where an entry of the menu was
    await expect(page.getByText('Start the application again')).toBeVisible();
    await expect(page.getByRole('button')).toHaveCount(0);
    const savedBytes = await page.evaluate(async () => {
      const folder = await navigator.storage.getDirectory();
      return (await (await folder.getFileHandle('picked')).getFile()).size;
    });
    // The file has to hold the whole result, although the host ended while the work was running.
    expect(savedBytes).toBeGreaterThanOrEqual(minBytes);

    expectErrors(page, 'Content Security Policy');
    // The policy of the page has to block the request, which makes fetch reject and gives false.
    // The empty list below confirms that nothing reached the server on the old port.
    expect(await page.evaluate(() => fetch('/').then(Boolean, () => false))).toBe(false);
    expect(requests).toEqual([]);
    stranger.close();
    await instrument.stop();
  });
}
