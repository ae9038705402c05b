import { startInstrument } from '../instrument';
import { connect, expect, test } from './application';

test('a command can be built and sent, and a script can be run, while the newest line stays in view', async ({
  hostedPage: page,
}) => {
  const instrument = await startInstrument();
  await connect(page, instrument.port);
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const log = page.locator('.command-log');
  await button('Command line tool').click();
  await expect(page.getByLabel('Issue a command')).toBeFocused();

  await button('Command builder').click();
  for (const name of ['CONFIGURATION', 'Altimeter settings', 'setAltimeter']) {
    await page.getByText(name, { exact: true }).click();
  }
  await page.getByLabel(/^Power level/).fill('-30');
  await expect(page.getByText('Use -100 or between -20 and 0')).toBeVisible();
  await expect(button('Generate')).toBeDisabled();
  await page.keyboard.press('Enter');
  await page.getByLabel(/^Power level/).fill('-3');
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('Issue a command')).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(log.getByText('$PKRV,SETALTI,PL=-3*')).toBeInViewport();

  await button('Config script').click();
  const chooser = page.waitForEvent('filechooser');
  await button('Choose script file').click();
  const buffer = Buffer.from(`${'GETALL\n'.repeat(10)}SETALTI,PL=-4\nLISTCFG\n`);
  await (await chooser).setFiles({ name: 'settings.cfg', mimeType: 'text/plain', buffer });
  await button('Run on instrument').click();
  await expect(page.getByText('Script execution finished.')).toBeVisible();
  expect(instrument.talvane.settings.value('ALTI', 'PL')).toBe(-4);
  await page.keyboard.press('Escape');

  const newest = log.locator('.command-log__line').last();
  await expect(newest).toBeInViewport();
  await page.setViewportSize({ width: 1000, height: 600 }); // the lines now wrap differently
  await expect(newest).toBeInViewport();
  await instrument.stop();
});
