/*
 * Checks what a user in need of help gets to see. The first test sends a password to the
 * instrument in several ways, creates the support file and searches everything in it for that
 * password. The second compares the position of tab lists and shows the footer's tooltip by
 * narrowing the window.
 */
import { unzipSync } from 'fflate';
import { startInstrument } from '../instrument';
import { connect, expect, standInForPickers, test } from './application';

const PASSWORD = 'Hush-4711';

/**
 * Runs inside the page, so it can't use anything from this module. It returns one character per
 * byte, because a string passes through `evaluate` unchanged, and the caller turns it back into
 * bytes as latin1.
 */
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
  // The first two commands carry the password themselves. The others ask for the last error and
  // for settings, whose answers could repeat it.
  const commands = [
    `SETETH,PASSWORD="${PASSWORD}"`,
    `SETETH,PASSWORD:"${PASSWORD}"`, // the instrument quotes the password in its error text
    'GETERROR',
    'GETETH,PASSWORD',
    'GETETH',
    'GETALL',
  ];
  for (const command of commands) {
    // The wait starts before Enter is pressed, or a quick command could be missed. The command is
    // used as an expression without escaping, so it must not contain special characters.
    const isReceived = instrument.nextCommand(new RegExp(command));
    await page.getByLabel('Issue a command').fill(command);
    await page.keyboard.press('Enter');
    await isReceived;
  }

  await button('Get help for this page').click();
  await expect(page.getByText('Connecting to the Talvane')).toBeVisible();
  // Only the fragment changes, so the page isn't loaded again and keeps its connection and the
  // replaced pickers.
  await page.goto(new URL('#/support', page.url()).href);
  await expect(page.getByText('Getting support')).toBeVisible();
  await button('Get support file').click();
  await button('Download support files').click();
  await expect(page.getByText('The zip-file is now ready')).toBeVisible();

  const files = unzipSync(Buffer.from(await page.evaluate(readPickedFile), 'latin1'));
  // Latin1 accepts every byte, so binary files can be searched as well.
  const texts = Object.entries(files).map(([name, bytes]) => [name, Buffer.from(bytes).toString('latin1')]);
  expect(texts).toHaveLength(6);
  // Upper case on both sides also finds a password whose case was changed on the way.
  for (const [name, text] of texts) expect(text!.toUpperCase(), name).not.toContain(PASSWORD.toUpperCase());
  const { 'CommandLog.json': commandLog, 'SoftwareLogs.json': softwareLog } = Object.fromEntries(texts);
  // The backslashes belong to the JSON text. The mask shows that the command was logged and not
  // left out.
  expect(commandLog).toContain('GETETH,PASSWORD=\\"********\\"');
  expect(commandLog).toContain('READDVLLOG');
  expect(JSON.parse(softwareLog!)).not.toEqual([]);
  await instrument.stop();
});

test('tabs stay where they are when another one is chosen, and the footer has a tooltip only if it is cut off', async ({
  hostedPage: page,
}) => {
  await page.clock.install();
  for (const [link, ...names] of [
    ['connect', 'Network', 'Serial'],
    ['Support', 'Social Media', 'Resources'],
  ] as const) {
    await page.getByRole('link', { name: link }).click();
    const placeOfTabs = async (name: string) => {
      await page.getByRole('tab', { name }).click();
      await expect(page.getByRole('tabpanel', { name })).toBeVisible();
      return page.getByRole('tablist').boundingBox();
    };
    expect(await placeOfTabs(names[0])).toEqual(await placeOfTabs(names[1]));
  }

  const footer = page.locator('.info-bar');
  const tooltip = page.getByRole('tooltip');
  await footer.hover();
  // Gives a delayed tooltip the time to appear. Without this, the next check would pass at once.
  await page.clock.runFor(1000);
  await expect(tooltip).toBeHidden();
  await page.setViewportSize({ width: 500, height: 800 });
  // Moves the pointer away, so that the next hover enters the footer anew.
  await page.getByRole('tab', { name: 'Resources' }).hover();
  await footer.hover();
  await expect(tooltip).toHaveText((await footer.textContent())!.trim());
});
