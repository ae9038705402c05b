import { unzipSync } from 'fflate';
import { startInstrument } from '../instrument';
import { connect, expect, standInForPickers, test } from './application';

const PASSWORD = 'Hush-4711';

async function readPickedFile(): Promise<string> {
  const file = await (await (await navigator.storage.getDirectory()).getFileHandle('picked')).getFile();
  return Array.from(new Uint8Array(await file.arrayBuffer()), (byte) => String.fromCharCode(byte)).join('');
}

test('the support file contains every log but no password, and help is about the open page', async ({
  hostedPage: page,
}) => {
  const instrument = await startInstrument();
  await page.evaluate(standInForPickers);
  await connect(page, instrument.port);
  const button = (name: string) => page.getByRole('button', { name, exact: true });

  await button('Command line tool').click();
  const commands = [
    `SETETH,PASSWORD="${PASSWORD}"`,
    `SETETH,PASSWORD:"${PASSWORD}"`, // the instrument quotes the password in its error text
    'GETERROR',
    'GETETH,PASSWORD',
    'GETETH',
    'GETALL',
  ];
  for (const command of commands) {
    const isReceived = instrument.nextCommand(new RegExp(command));
    await page.getByLabel('Issue a command').fill(command);
    await page.keyboard.press('Enter');
    await isReceived;
  }

  await button('Get help for this page').click();
  await expect(page.getByText('Connecting to the Talvane')).toBeVisible();
  await page.goto(new URL('#/support', page.url()).href);
  await expect(page.getByText('Getting support')).toBeVisible();
  await button('Get support file').click();
  await button('Download support files').click();
  await expect(page.getByText('The zip-file is now ready')).toBeVisible();

  const files = unzipSync(Buffer.from(await page.evaluate(readPickedFile), 'latin1'));
  const texts = Object.entries(files).map(([name, bytes]) => [name, Buffer.from(bytes).toString('latin1')]);
  expect(texts).toHaveLength(6);
  for (const [name, text] of texts) expect(text!.toUpperCase(), name).not.toContain(PASSWORD.toUpperCase());
  const { 'CommandLog.json': commandLog, 'SoftwareLogs.json': softwareLog } = Object.fromEntries(texts);
  expect(commandLog).toContain('GETETH,PASSWORD=\\"********\\"');
  expect(commandLog).toContain('READDVLLOG');
  expect(JSON.parse(softwareLog!)).not.toEqual([]);
  await instrument.stop();
});
