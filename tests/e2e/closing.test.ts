import { startInstrument } from '../instrument';
import { connect, expect, test } from './application';
import { Desktop } from './desktop';

test('the window closes only when the user agrees to lose the connection', async () => {
  const desktop = await Desktop.open();
  const instrument = await startInstrument();
  const application = await desktop.start();
  const page = await application.findPage();
  page.on('dialog', () => {}); // answered by the host
  await page.getByRole('button', { name: 'Close', exact: true }).click(); // the release log of the first start
  await connect(page, instrument.port);

  const closeWindow = () => page.close({ runBeforeUnload: true }); // as the system's close button does
  const question = page.getByText('An instrument is currently connected');
  await closeWindow();
  await expect(question).toBeVisible();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(question).toBeHidden();
  await expect(page.locator('.info-bar')).toContainText('127.0.0.1');

  await page.goto(new URL('#/maintenance?tab=factoryReset', page.url()).href);
  instrument.faults.tooManyConnections = true; // prevents the instrument from reconnecting
  await page.getByRole('button', { name: 'Clear instrument logs' }).click();
  await page.getByRole('button', { name: 'Clear', exact: true }).click();
  await expect(page.getByText('Clearing logs requires a reconnect. Hang on...')).toBeVisible();
  await closeWindow();
  await page.getByRole('button', { name: 'Close software' }).click();
  await application.ended;
  await instrument.stop();
  await desktop.close();
});
