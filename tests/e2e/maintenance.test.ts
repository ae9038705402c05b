import { buildFirmwareBundle, startInstrument } from '../instrument';
import { connect, expect, test } from './application';

test('an upgrade keeps its page while the instrument reboots', async ({ hostedPage: page }) => {
  const instrument = await startInstrument({ files: 1, restartMs: 100 });
  await connect(page, instrument.port);
  await page.goto(new URL('#/maintenance?tab=factoryReset', page.url()).href);
  await page.getByRole('tab', { name: 'Firmware upgrade' }).click();
  await page.locator('input[type=file]').setInputFiles({
    name: 'Talvane-v5.1.0-7.zip',
    mimeType: 'application/zip',
    buffer: Buffer.from(buildFirmwareBundle('5.1.0-7', '13_1')),
  });
  const question = page.getByText('There is a file on the recorder.');
  for (const answer of ['Escape', 'none']) {
    await page.getByRole('button', { name: 'Start' }).click();
    await expect(question).toBeVisible();
    if (answer === 'Escape') await page.keyboard.press(answer);
  }
  await page.getByRole('button', { name: 'No, continue' }).click();
  await expect(page.getByText('now verifying the new firmware file')).toBeVisible();
  await expect(page.getByRole('tab', { name: 'Reset' })).toBeDisabled();
  await expect(page.getByText('successfully upgraded')).toBeVisible({ timeout: 40_000 });
  await expect(page.locator('.info-bar')).toContainText('FW 5.1.0-7/13_1');
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(page.getByText('Upload a firmware file')).toBeVisible();
  await instrument.stop();
});
