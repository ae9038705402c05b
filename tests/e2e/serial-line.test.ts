/*
 * Checks how the application copes with a serial port that does not deliver what it expects. In
 * the first test one command of the instrument gets an empty answer, and the settings page, the
 * support file and a firmware upgrade are tried one after the other over the same connection. In
 * the second test a GNSS receiver is on the port instead, and the page has to say so and let go of
 * it. Both link the device to the agreed path before connecting, and remove the link before they
 * stop the device.
 */
import { rm, symlink } from 'node:fs/promises';
import { buildFirmwareBundle, startGnssReceiver, startInstrument } from '../instrument';
import { connectSerial, expect, expectErrors, standInForPickers, test } from './application';

test('an instrument with a dead unit can still create a support file and be upgraded', async ({
  hostedPage: page,
  serialPortPath,
}) => {
  expectErrors(page, 'GETALTI', 'The settings could not be read');
  const instrument = await startInstrument({ serial: true, restartMs: 100 });
  // Set before the connection is made, so connecting also has to succeed without this answer.
  instrument.faults.reply({ command: 'GETALTI', answer: '' });
  await symlink(instrument.serialPath, serialPortPath);
  await page.evaluate(standInForPickers);
  await page.getByRole('link', { name: 'connect' }).click();
  await connectSerial(page, serialPortPath);
  await expect(page.locator('.info-bar')).toContainText('SN 300000');

  await page.goto(new URL('#/setup', page.url()).href);
  await page.getByRole('tab', { name: 'Configuration' }).click();
  // Searched within the region, because a click fails if its locator matches several buttons.
  const readAgain = page
    .getByRole('region', { name: 'Altimeter' })
    .getByRole('button', { name: 'Read again' });
  await readAgain.click();
  await expect(page.getByText('The settings could not be read from the instrument')).toBeVisible();
  // The error must not scroll the button out of view, as the user may want to try again at once.
  await expect(readAgain).toBeInViewport();

  await page.goto(new URL('#/support', page.url()).href);
  await page.getByRole('button', { name: 'Get support file' }).click();
  await page.getByRole('button', { name: 'Download support files' }).click();
  await expect(page.getByText('The zip-file is now ready')).toBeVisible();
  await page.keyboard.press('Escape');

  // The address opens another tab of the page, so the upgrade is reached by a change of tabs.
  await page.goto(new URL('#/maintenance?tab=factoryReset', page.url()).href);
  await page.getByRole('tab', { name: 'Firmware upgrade' }).click();
  await page.locator('input[type=file]').setInputFiles({
    name: 'Talvane-v5.1.0-7.zip',
    mimeType: 'application/zip',
    buffer: Buffer.from(buildFirmwareBundle('5.1.0-7', '13_1')),
  });
  await page.getByRole('button', { name: 'Start' }).click();
  // The bundle has to be sent and the instrument restarted before this text appears, hence the
  // long limit. With restartMs at 100, the restart itself takes little of it.
  await expect(page.getByText('successfully upgraded')).toBeVisible({ timeout: 90_000 });
  await rm(serialPortPath);
  await instrument.stop();
});

test('another device on the chosen port is reported, and a click frees the port', async ({
  hostedPage: page,
  serialPortPath,
}) => {
  expectErrors(page, 'This does not look like data from a Talvane');
  const receiver = await startGnssReceiver({ serial: true });
  await symlink(receiver.serialPath, serialPortPath);
  await page.getByRole('link', { name: 'connect' }).click();
  await connectSerial(page, serialPortPath);
  const message = 'This does not look like data from a Talvane. Choose another port, or check the cable.';
  // In the notice, and on the page while the device is connected.
  await expect(page.getByText(message)).toHaveCount(2);
  await page.getByRole('button', { name: 'Disconnect' }).click();
  // Without exact, "Connect" would also match the "Disconnect" button, and the check would pass
  // before the port is released.
  await expect(page.getByRole('button', { name: 'Connect', exact: true })).toBeVisible();
  await rm(serialPortPath);
  await receiver.stop();
});
