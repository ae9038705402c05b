import type { Page } from '@playwright/test';
import { once } from 'node:events';
import { rm, symlink } from 'node:fs/promises';
import { SerialPort } from 'serialport';
import { startInstrument } from '../instrument';
import { connect, connectSerial, expect, expectErrors, standInForPickers, test } from './application';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const notice = (page: Page, text: string) => page.locator('.q-notification', { hasText: text });

test.beforeEach(({ page }) => page.addInitScript(standInForPickers));

for (const medium of ['network', 'serial'] as const) {
  test(`a dive can be measured, tagged, recorded and played back over the ${medium}`, async ({
    hostedPage: page,
    serialPortPath,
  }) => {
    const instrument = await startInstrument({ serial: medium === 'serial' });
    if (medium === 'serial') await symlink(instrument.serialPath!, serialPortPath);
    await page.getByRole('link', { name: 'connect' }).click();
    if (medium === 'serial') await connectSerial(page, serialPortPath);
    else await connect(page, instrument.port);
    const status = page.locator('.info-bar');
    await expect(status).toContainText('Talvane1000 | SN 300000 | FW 5.0.0');
    await expect(status).toContainText(medium === 'network' ? '127.0.0.1' : `${serialPortPath} 115200 bps`);

    await button(page, 'Play').click();
    // "Stop" is in the same place as "Play", where the second half of a double click may hit it.
    await button(page, 'Stop').waitFor();
    await page.mouse.down({ clickCount: 2 });
    await page.mouse.up({ clickCount: 2 });
    await button(page, 'Record').dblclick();
    await page.evaluate(() => history.back()); // to the start page: a change of the page must not end the recording
    await button(page, 'Add tag to data').click();
    await page.getByLabel('Custom tag').fill('Passed the "pipe"');
    await page.getByLabel('Custom tag').press('Enter');
    await expect(notice(page, 'A tag cannot contain a double quote')).toBeVisible();
    const sentTag = instrument.nextCommand(/^APPLYTAG/);
    await page.getByLabel('Custom tag').fill('Passed the pipe');
    await page.evaluate(() => {
      const pressEnter = () => new KeyboardEvent('keydown', { key: 'Enter', bubbles: true });
      for (let time = 0; time < 2; time++) document.activeElement!.dispatchEvent(pressEnter());
    });
    await expect(page.getByText('1: Passed the pipe')).toBeVisible();
    expect(await sentTag).toBe('APPLYTAG,NAME="Tag1 Passed the pipe"');
    await button(page, 'Mark').dblclick();
    await expect(page.getByLabel('Custom tag')).toBeHidden();
    await expect(page.getByRole('button', { name: 'Record', pressed: true })).toBeVisible();

    await button(page, 'Data packets').click();
    // Data of more than a second.
    await expect(page.locator('.data-stats', { hasText: 'Bottom track' })).toContainText(/\d\d/);
    await page.keyboard.press('Escape');
    await button(page, 'Stop').click();
    await expect(button(page, 'Play')).toBeEnabled();
    expect(instrument.commands.filter((line) => /^APPLYTAG/.test(line))).toHaveLength(2);

    await button(page, 'Disconnect').first().click();
    await expect(status).toContainText('Not connected');
    await page.getByRole('link', { name: 'File playback' }).click();
    await button(page, 'Choose file').click();
    await expect(status).toContainText('File picked');
    await button(page, 'Data packets').click();
    await expect(page.locator('.data-stats', { hasText: 'Bottom track' })).toBeVisible();
    await page.keyboard.press('Escape');
    await button(page, 'Play').waitFor(); // the end of the file has been reached
    await page.goto(new URL('#/fileDownload', page.url()).href);
    await expect(page.getByText('you must first connect to an instrument')).toBeVisible();
    await button(page, 'Play').click();
    await button(page, 'Stop').click();
    await expect(status).toContainText('Not connected');

    await rm(serialPortPath, { force: true });
    await instrument.stop();
  });
}

test('every failure is reported once, with advice', async ({ hostedPage: page, serialPortPath }) => {
  expectErrors(
    page,
    'The recording can no longer be written',
    'LoginRefusedError',
    'Retry connect failed',
    'NetworkError',
  );
  const instrument = await startInstrument({ serial: true });
  const badge = page.getByRole('button', { name: 'View application logs' }).locator('.q-badge');
  let noticeCount = 0;
  /** The badge counts all notices, so a repeated notice fails the test at the next failure. */
  async function expectNotice(...texts: string[]) {
    for (const text of texts) await expect(notice(page, text)).toBeVisible();
    await expect(badge).toHaveText(String(++noticeCount));
  }

  await connect(page, instrument.port);
  await button(page, 'Play').click();
  await expect(button(page, 'Record')).toBeEnabled();

  // The disk is full: the recording continues in its backup copy.
  await page.evaluate(() => {
    const fail = () => Promise.reject(new DOMException('', 'QuotaExceededError'));
    FileSystemWritableFileStream.prototype.write = fail;
  });
  const record = button(page, 'Record');
  await record.click();
  await expectNotice('can no longer be written to its file', 'Recording continues to a backup copy');
  await record.click();
  const offer = page.getByRole('dialog').filter({ hasText: 'Unsaved recording' });
  await offer.getByText('Delete it').click();
  await offer.getByRole('button', { name: 'OK' }).click();
  const hasFile = async () =>
    (await navigator.storage.getDirectory()).getFileHandle('picked').then(Boolean, () => false);
  await expect.poll(() => page.evaluate(hasFile)).toBe(false); // the file was empty

  instrument.dropLinks();
  const question = page.getByRole('dialog');
  await expect(question).toContainText('Connection to the instrument has been lost');
  await page.keyboard.press('Escape');
  await question.getByRole('button', { name: 'Yes, reconnect' }).click();
  await expect(question).toBeHidden();
  await expect(button(page, 'Stop')).toBeEnabled(); // the instrument has continued to measure
  instrument.dropLinks();
  await question.getByRole('button', { name: 'No, do not reconnect' }).click();
  await expect(question).toBeHidden();

  instrument.faults.refuseLogin = true;
  await button(page, 'Connect').click();
  await expectNotice('The instrument did not accept the login');

  await page.getByLabel('Port number').fill('9');
  await button(page, 'Connect').click();
  await expectNotice('Retry connect failed', 'No response from an instrument at 127.0.0.1, port 9');

  await symlink(instrument.serialPath!, serialPortPath);
  const otherProgram = new SerialPort({ path: serialPortPath, baudRate: 115200 });
  await once(otherProgram, 'open');
  await connectSerial(page, serialPortPath);
  await expectNotice('The port is already open and in use', 'Close the program that uses it');
  otherProgram.close();
  await rm(serialPortPath);
  await instrument.stop();
});

test('the notice about missing data disappears when data arrives again', async ({ hostedPage: page }) => {
  expectErrors(page, 'No data is arriving');
  const instrument = await startInstrument();
  await connect(page, instrument.port);
  await button(page, 'Play').click();
  await expect(button(page, 'Record')).toBeEnabled();
  instrument.faults.withholdsRecords = true;
  const missingData = notice(page, 'No data is arriving from the instrument');
  await missingData.waitFor({ timeout: 30_000 });
  instrument.faults.withholdsRecords = false;
  await expect(missingData).toBeHidden({ timeout: 5000 }); // without new data, the notice would stay for 10 s
  await instrument.stop();
});

test('impatient clicks on "Stop" do not start the next measurement', async ({ hostedPage: page }) => {
  const instrument = await startInstrument();
  await connect(page, instrument.port);
  await button(page, 'Play').click();
  await button(page, 'Stop').click({ trial: true });
  const session = await page.context().newCDPSession(page);
  // "Play" appears in the place of "Stop". Without animations, the moment in which it takes no clicks lasts.
  await session.send('Animation.enable');
  await session.send('Animation.setPlaybackRate', { playbackRate: 0 });
  await button(page, 'Stop').click();
  await expect(button(page, 'Play')).toHaveClass(/actionable/); // it has first been loading
  await page.mouse.down();
  await page.mouse.up();
  await session.send('Animation.setPlaybackRate', { playbackRate: 1 });
  await button(page, 'Play').click();
  await button(page, 'Stop').click();
  await expect(button(page, 'Play')).toBeEnabled();
  expect(instrument.commands.filter((line) => line.startsWith('START'))).toHaveLength(2);
  await instrument.stop();
});
