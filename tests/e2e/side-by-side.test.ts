import { buildFirmwareBundle, startInstrument } from '../instrument';
import { connect, expect, expectErrors, standInForPickers, startHost, test } from './application';

test('nothing leads away from an upgrade, and after a reload its page says what that means', async ({
  hostedPage: page,
}) => {
  expectErrors(page, 'Retry connect failed');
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
  await page.evaluate(() => history.back());
  await page.evaluate(() => (location.hash = '#/connection'));
  await page.keyboard.press('F5');
  await expect(verifying).toBeVisible();
  expect(page.url()).toContain('#/maintenance');

  page.on('dialog', (dialog) => dialog.accept()); // the browser's own question
  const advice = page.getByText('The new firmware was not verified.');
  await page.reload();
  await expect(advice).toBeVisible();
  await page.getByRole('link', { name: 'Software' }).click();
  await expect(advice).toBeHidden();
  await page.reload();
  await expect(advice).toBeVisible();
  await page.getByRole('link', { name: 'Connection' }).click();
  await page.getByRole('button', { name: 'Connect', exact: true }).click();
  await expect(page.getByText('Aborting connection')).toBeVisible();
  await page.getByRole('link', { name: 'Maintenance' }).click();
  await expect(advice).toBeVisible();
  await instrument.stop();
});

test('a disconnect and a reset of the settings name the download that they would end', async ({
  hostedPage: page,
}) => {
  expectErrors(page, 'The connection is closed', 'NotConnectedError', 'downloading file');
  const instrument = await startInstrument({ largeFile: 300_000_000 });
  instrument.faults.bytesPerSecond = 1_000_000;
  await page.evaluate(standInForPickers);
  await connect(page, instrument.port);
  await page.goto(new URL('#/fileDownload', page.url()).href);
  await page.getByRole('cell', { name: '286.1 MB' }).click();
  await page.getByRole('button', { name: 'save recorder data' }).click();
  const cancel = page.getByRole('button', { name: 'Cancel', exact: true });
  await expect(page.getByRole('button', { name: 'cancel' })).toBeVisible();

  await page.getByRole('button', { name: 'Disconnect' }).click();
  const loss = page.getByText('A file of the recorder is being downloaded, which will be broken off.');
  await expect(loss).toBeVisible();
  await cancel.last().click();
  await page.getByLabel('Software').click();
  await page.getByRole('button', { name: 'Reset software settings' }).click();
  await expect(loss).toBeVisible();
  await cancel.click();
  await page.getByRole('button', { name: 'Disconnect' }).click();
  await expect(loss).toBeVisible();
  instrument.dropLinks();
  await page.getByRole('button', { name: 'Yes, reconnect' }).click();
  const status = page.locator('.info-bar');
  await expect(status).toContainText('SN 300000');
  await expect(page.getByRole('dialog')).toBeHidden(); // or its "Disconnect" would end the new connection

  await page.goto(new URL('#/fileDownload', page.url()).href);
  await page.getByRole('cell', { name: '286.1 MB' }).click();
  await page.getByRole('button', { name: 'save recorder data' }).click();
  await page.getByRole('button', { name: 'Disconnect' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Disconnect' }).click();
  await expect(status).toContainText('Not connected');
  await instrument.stop();
});

test('a page whose host has ended says so, and tries no more', async ({ page }) => {
  const { host, address } = await startHost();
  const instrument = await startInstrument();
  await page.goto(address);
  await connect(page, instrument.port);
  host.kill();
  await expect(page.getByText('Start the application again')).toBeVisible();
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(page.locator('.info-bar')).toContainText('Not connected');
  await page.getByRole('button', { name: 'Connect', exact: true }).click();
  await expect(page.getByText('Start the application again')).toBeVisible();
  await instrument.stop();
});
