import type { Page } from '@playwright/test';
import { readFile, writeFile } from 'node:fs/promises';
import { crc32 } from 'node:zlib';
import { buildFastPressure, buildText } from '../instrument/records';
import { expect, expectErrors, smallWindow, test } from './application';

const records = Array.from({ length: 20 }, (_, second) =>
  buildFastPressure({ time: Date.UTC(2025, 0, 31, 12, 0, second), pressure: second }),
);
const uint32 = (value: number) => Buffer.from(Uint32Array.of(value).buffer);
const packed = records.flatMap((record) => [uint32(record.length), record, uint32(crc32(record))]);
const configuration = buildText('ID,STR="Talvane1000",SN=7\r\n');

const choose = (page: Page, name: string, buffer: Buffer) =>
  page.locator('input[type=file]').setInputFiles({ name, mimeType: '', buffer });

/**
 * Chooses a file that was saved before. Unlike a file that the test creates, such a file changes when it is
 * overwritten.
 */
async function chooseSaved(page: Page, fileName: string): Promise<void> {
  await page.locator('input[type=file]').evaluate(async (input: HTMLInputElement, name) => {
    const folder = await navigator.storage.getDirectory();
    const chosen = new DataTransfer();
    chosen.items.add(await (await folder.getFileHandle(name)).getFile());
    input.files = chosen.files;
    input.dispatchEvent(new Event('change'));
  }, fileName);
}

/** Waits until a file was saved under this name, and returns its content. */
async function saved(page: Page, name: string): Promise<Buffer> {
  const read = () =>
    page.evaluate(async (wanted) => {
      const folder = await navigator.storage.getDirectory();
      const file = await (await folder.getFileHandle(wanted, { create: true })).getFile();
      const content = await file.arrayBuffer().catch(() => new ArrayBuffer()); // the file is being replaced
      return [...new Uint8Array(content)];
    }, name);
  await expect.poll(async () => (await read()).length).toBeGreaterThan(0);
  return Buffer.from(await read());
}

test.beforeEach(({ page }) =>
  page.addInitScript(() => {
    // Replaces the system's dialog, which a test can't use. Like the dialog, this function empties an
    // existing file. The simulated user saves a file that was edited before under its old name.
    const showSaveFilePicker = async ({ suggestedName }: { suggestedName: string }) => {
      const folder = await navigator.storage.getDirectory();
      const name = suggestedName.replace('_edit_edit', '_edit');
      const handle = await folder.getFileHandle(name, { create: true });
      await (await handle.createWritable()).close();
      return handle;
    };
    Object.assign(window, { showSaveFilePicker });
  }),
);

test('a debug recording can be converted to a data file, and a recording to a table', async ({ page }) => {
  await page.goto('/#/fileConversion');
  await choose(page, 'a.debug.talvane', Buffer.concat([configuration, ...packed]));
  await page.getByRole('button', { name: 'Convert to talvane binary' }).click();
  const recording = await saved(page, 'a.199.talvane');
  expect(recording).toEqual(Buffer.concat([configuration, ...records]));

  await choose(page, 'dive.talvane', recording);
  await expect(page.getByText('Talvane1000')).toBeVisible();
  await page.getByText('String Data (1 entries)').click();
  await page.getByText('Units file').click();
  // Suggests the part that is deeper than half the maximum depth.
  await page.getByText('Select range to export').click();
  await page.getByRole('link', { name: 'File playback' }).click();
  await page.getByRole('link', { name: 'File Conversion' }).click();
  const start = page.getByLabel('Start Time', { exact: true });
  await expect(start).toHaveValue(/:10$/);
  const suggested = await start.inputValue();
  const startExport = page.getByRole('button', { name: 'Start Export' });
  await start.fill('2025-13-04');
  await start.press('Tab');
  await expect(startExport).toBeDisabled(); // otherwise, a different part than the typed one would be exported
  await start.fill(suggested);
  await start.press('Tab');
  await startExport.click();
  const lines = (await saved(page, 'dive_FastPressure.csv')).toString().split('\n');
  expect(lines).toHaveLength(11);
  expect(lines[1]).toBe('11;2025-01-31T12:00:10.000Z;10');
});

test('the time range follows a change of the time zone', async ({ page }) => {
  const browser = await page.context().newCDPSession(page);
  await browser.send('Emulation.setTimezoneOverride', { timezoneId: 'Asia/Kolkata' });
  await page.goto('/#/fileConversion');
  await choose(page, 'dive.talvane', Buffer.concat(records));
  await page.getByText('Select range to export').click();
  const start = page.getByLabel('Start Time', { exact: true });
  await expect(start).toHaveValue('2025-01-31 17:30:10');
  await expect(page.getByText('UTC+05:30')).toHaveCount(2);
  await expect(page.getByText(/^Full Range:.* 17:30 - .* 17:30/)).toBeVisible();

  await browser.send('Emulation.setTimezoneOverride', { timezoneId: 'America/St_Johns' });
  await expect(start).toHaveValue('2025-01-31 08:30:10');
  await expect(page.getByText('UTC-03:30')).toHaveCount(2);
  await expect(page.getByText(/^Full Range:.* 08:30 - .* 08:30/)).toBeVisible();
});

test('both ends of the time range fit into a small window', async ({ page }) => {
  await page.setViewportSize(smallWindow);
  await page.goto('/#/fileConversion');
  await choose(page, 'demo.talvane', await readFile('public/datafiles/demo.talvane'));
  await page.getByText('Select range to export').click();
  await expect(page.getByLabel('End Time', { exact: true })).toBeInViewport({ ratio: 1 });
});

test('a damaged debug recording results in an incomplete file or none, and both are reported', async ({
  page,
}) => {
  await page.goto('/#/fileConversion');
  const convert = async (name: string, content: Buffer) => {
    await choose(page, name, content);
    await page.getByRole('button', { name: 'Convert to talvane binary' }).click();
    await expect(page.getByText('Given CRC32 does not match calculated CRC32').first()).toBeVisible();
  };
  const half = packed.slice(0, packed.length / 2);
  await convert(
    'b.debug.talvane',
    Buffer.concat([configuration, ...half, uint32(1), Buffer.alloc(5), ...half]),
  );
  await expect(page.getByText(/written to b\.199\.talvane \(10 parts \| \d\d%\)/)).toBeVisible();
  await expect(page.getByText('The file is incomplete')).toBeVisible();

  await convert('a.debug.talvane', Buffer.from('not a recording, despite its name'));
  await expect(page.getByText('Nothing was written to a.199.talvane')).toBeVisible();
  const names = () =>
    page.evaluate(async () => {
      const found: string[] = [];
      for await (const name of (await navigator.storage.getDirectory()).keys()) found.push(name);
      return found;
    });
  await expect.poll(names).not.toContain('a.199.talvane');
});

test('the configuration of a file can be edited, and a debug file can be opened in the conversion', async ({
  page,
}, testInfo) => {
  await page.goto('/#/editDataConfig');
  const text = page.getByLabel('Data configuration');
  const dive = testInfo.outputPath('dive.talvane');
  for (const content of [records, [...records, configuration]]) {
    await writeFile(dive, Buffer.concat(content)); // chosen again, because the file has changed
    const picker = page.waitForEvent('filechooser');
    await page.getByLabel('Click or drag and drop').click();
    await (await picker).setFiles(dive);
    await expect(text).toHaveValue(content.includes(configuration) ? /Talvane1000/ : '');
  }
  await text.fill((await text.inputValue()).replace('Talvane1000', 'Talvane2000'));
  await page.getByRole('button', { name: 'Save to new file' }).click();
  const edited = buildText('ID,STR="Talvane2000",SN=7\r\n');
  expect(await saved(page, 'dive_edit.talvane')).toEqual(Buffer.concat([edited, ...records]));

  await chooseSaved(page, 'dive_edit.talvane');
  await expect(text).toHaveValue(/Talvane2000/);
  await text.fill('ID,SN=8\n');
  // Another window edits a file too, and deletes old private copies before.
  const another = await page.context().newPage();
  await another.goto('/#/editDataConfig');
  await choose(another, 'other.talvane', Buffer.from(configuration));
  await expect(another.getByLabel('Data configuration')).toHaveValue(/Talvane1000/);
  await page.getByRole('button', { name: 'Save to new file' }).click();
  const replaced = Buffer.concat([buildText('ID,SN=8\r\n'), ...records]);
  await expect.poll(() => saved(page, 'dive_edit.talvane')).toEqual(replaced);

  await choose(page, 'b.debug.talvane', Buffer.concat([configuration, ...packed]));
  await page.getByRole('button', { name: 'Go to file conversion' }).click();
  await expect(page.getByText('This file is a debug file')).toBeVisible();
});

test('a configuration can be read if the disk is full, but not saved', async ({ page }) => {
  expectErrors(page, 'room for a copy of the recording', 'QuotaExceededError');
  await page.goto('/#/editDataConfig');
  const session = await page.context().newCDPSession(page);
  const { origin } = new URL(page.url());
  // The browser can write a little into a file that exists already, even if the disk is full.
  const removeSpareCopy = () =>
    page.evaluate(async () => {
      const root = await navigator.storage.getDirectory();
      for await (const name of root.keys()) {
        if (name.startsWith('edited ')) return root.removeEntry(name).then(() => true);
      }
      return false;
    });
  await expect.poll(removeSpareCopy).toBe(true);
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
  await choose(page, 'dive.talvane', Buffer.concat([configuration, ...records]));
  const text = page.getByLabel('Data configuration');
  await expect(text).toHaveValue(/Talvane1000/);
  await text.fill('ID,STR="Talvane2000",SN=7');
  await page.getByRole('button', { name: 'Save to new file' }).click();
  await expect(page.getByText('There is not enough disk space')).toBeVisible();
});
