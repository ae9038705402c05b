import { symlink, rm } from 'node:fs/promises';
import { buildFirmwareBundle, startInstrument } from '../instrument';
import { connect, connectSerial, expect, expectErrors, standInForPickers, test } from './application';

test('an upgrade stays on its page while the instrument restarts, and is not repeated while the DVL is writing', async ({
  hostedPage: page,
}) => {
  expectErrors(page, 'NotConnectedError');
  const instrument = await startInstrument({ files: 1, restartMs: 100 });
  const { recorder } = instrument.talvane;
  const recording = recorder.files[0]!;
  await connect(page, instrument.port);
  await page.goto(new URL('#/maintenance?tab=factoryReset', page.url()).href);
  const confirmReset = page.getByRole('dialog').getByRole('button', { name: 'Reset', exact: true });
  for (const typed of [true, false]) {
    await page.getByRole('button', { name: 'Reset factory defaults' }).click();
    if (typed) await page.getByLabel('Name of the instrument').fill('Talvane1000');
    await expect(confirmReset).toBeEnabled({ enabled: typed }); // the name must be typed for each reset
    await page.getByRole('button', { name: 'Cancel' }).click();
  }
  await page.getByRole('tab', { name: 'Firmware upgrade' }).click();
  const bundle = {
    name: 'Talvane-v5.1.0-7.zip',
    mimeType: 'application/zip',
    buffer: Buffer.from(buildFirmwareBundle('5.1.0-7', '13_1')),
  };
  await page.locator('input[type=file]').setInputFiles(bundle);
  const question = page.getByText('There is a file on the recorder.');
  for (const answer of ['Escape', 'none']) {
    await page.getByRole('button', { name: 'Start' }).click();
    await expect(question).toBeVisible();
    if (answer === 'Escape') await page.keyboard.press(answer);
  }
  await page.getByRole('button', { name: 'No, continue' }).click();
  await expect(page.getByText('now verifying the new firmware file')).toBeVisible();
  await expect(page.getByRole('tab', { name: 'Reset' })).toBeDisabled();
  await expect(page.getByText('successfully upgraded')).toBeVisible();
  await expect(page.locator('.info-bar')).toContainText('FW 5.1.0-7/13_1');
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(page.getByText('Upload a firmware file')).toBeVisible();

  // The connection is lost while the DVL firmware is being written. The next upgrade must not interrupt this.
  instrument.faults.dvlUpdateStepMs = 15_000;
  await page.locator('input[type=file]').setInputFiles(bundle);
  await page.getByRole('button', { name: 'Start', exact: true }).click();
  await expect(page.getByText('now verifying the new DVL firmware file')).toBeVisible();
  instrument.dropLinks();
  recorder.files.push(recording);
  const advice = page.getByText('Keep it powered for 10 minutes.');
  await expect(page.getByRole('heading', { name: 'Connection lost' })).toBeVisible();
  await expect(advice).toBeVisible();
  await page.getByRole('link', { name: 'Connection' }).click();
  await page.getByRole('button', { name: 'Connect', exact: true }).click();
  await page.getByRole('link', { name: 'Maintenance' }).click();
  await page.locator('input[type=file]').setInputFiles(bundle);
  await expect(page.getByRole('button', { name: 'Start', exact: true })).toBeDisabled();
  await expect(advice).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Connection lost' })).toBeHidden();
  await page.getByRole('link', { name: 'File Download' }).click();
  await expect(page.getByRole('button', { name: 'Erase recorder' })).toBeDisabled();
  await instrument.stop();
});

test('a recording can be downloaded to disk, and the recorder can be erased', async ({
  hostedPage: page,
}) => {
  const instrument = await startInstrument({ largeFile: 3_000_000 });
  await page.evaluate(standInForPickers);
  await connect(page, instrument.port);
  await page.goto(new URL('#/fileDownload', page.url()).href);
  await page.getByRole('cell', { name: '2.9 MB' }).click();
  const save = page.getByRole('button', { name: 'save recorder data' });
  const [table, button] = [await page.getByRole('table').boundingBox(), await save.boundingBox()];
  expect(button!.x).toBeGreaterThan(table!.x + table!.width); // visible, no matter how many files there are
  await save.click();
  await expect(page.getByText('Received: 2.86 MB')).toBeVisible();
  const size = await page.evaluate(async () => {
    const folder = await navigator.storage.getDirectory();
    return (await (await folder.getFileHandle('picked')).getFile()).size;
  });
  const { configuration } = instrument.talvane.recorder.files[0]!;
  expect(size).toBe(3_000_000 + configuration.length / 2);

  await page.getByRole('button', { name: 'Erase recorder' }).click();
  await expect(page.getByText('the only file on the recorder: 2.9 MB of sensor data')).toBeVisible();
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(page.getByText('No files found on the recorder.')).toBeVisible();
  await instrument.stop();
});

test('an instrument that replaces another one on a serial line keeps its recordings', async ({
  hostedPage: page,
  serialPortPath,
}) => {
  const instrument = await startInstrument({ serial: true, files: 2 });
  const other = await startInstrument({ serialNumber: 300001, files: 3 });
  await symlink(instrument.serialPath, serialPortPath);
  await page.getByRole('link', { name: 'connect' }).click();
  await connectSerial(page, serialPortPath);
  const status = page.locator('.info-bar');
  await expect(status).toContainText('SN 300000');
  await page.goto(new URL('#/fileDownload', page.url()).href);
  await page.getByRole('button', { name: 'Erase recorder' }).click();
  await expect(page.getByText('all 2 files')).toBeVisible();

  instrument.moveSerialLineTo(other);
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(page.getByText('SN 300001 instead of SN 300000')).toBeVisible();
  await expect(status).toContainText('SN 300001');
  await page.getByRole('button', { name: 'Erase recorder' }).click();
  const question = page.getByText('all 3 files');
  await expect(question).toBeVisible();
  other.dropLinks();
  await expect(question).toBeHidden();
  expect(other.commands).not.toContain('FORMAT');
  expect(other.talvane.recorder.files).toHaveLength(3);
  await rm(serialPortPath);
  await instrument.stop();
  await other.stop();
});
