import type { Page } from '@playwright/test';
import { buildIns, startInstrument } from '../instrument';
import { connect, expect, expectErrors, smallWindow, test } from './application';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const card = (page: Page, title: string) =>
  page.locator('.data-card', { has: page.getByRole('heading', { name: title, exact: true }) });

async function choose(page: Page, ...options: string[]): Promise<void> {
  await page.locator('.select-multi').click();
  for (const option of options) await page.locator('.q-menu').getByText(option, { exact: true }).click();
  await page.keyboard.press('Escape');
}

/** Names of elements that overlap each other or are partly outside the window. */
function findOverlaps(page: Page, selector: string): Promise<string[]> {
  return page.locator(selector).evaluateAll((elements) => {
    const places = elements.map((element) => {
      const { left, right, top, bottom } = element.getBoundingClientRect();
      return { name: element.ariaLabel ?? element.className, left, right, top, bottom };
    });
    const beyond = places.filter(({ right, bottom }) => right > innerWidth || bottom > innerHeight);
    const covered = places.filter((one, index) =>
      places.slice(index + 1).some((other) => {
        const width = Math.min(one.right, other.right) - Math.max(one.left, other.left);
        const height = Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top);
        return width > 1 && height > 1;
      }),
    );
    return [...beyond, ...covered].map(({ name }) => name);
  });
}

test('the live views continue after a page change, a lost connection and a new connection', async ({
  hostedPage: page,
}) => {
  const instrument = await startInstrument();
  await connect(page, instrument.port);
  await button(page, 'Play').click();

  await page.getByText('Dashboards').click();
  await page.getByRole('link', { name: 'Tables' }).click();
  await expect(card(page, 'Bottom Track')).toContainText(/Distance\d\d\.\d\d/);
  await choose(page, 'Bottom track');
  await expect(card(page, 'Bottom Track')).toBeHidden();

  await page.getByRole('link', { name: 'Charts' }).click();
  await page.setViewportSize(smallWindow);
  await expect(page.locator('.history-chart:visible')).toHaveCount(11);
  await expect(page.locator('.history-chart:visible').last()).toBeInViewport({ ratio: 0.99 });
  await page.getByRole('link', { name: 'AHRS' }).click();
  await page.setViewportSize({ width: 911, height: 466 }); // the same window on a screen with a scale of 150%
  await expect(page.locator('.history-chart:visible')).toBeInViewport({ ratio: 0.99 });
  await page.setViewportSize(smallWindow);
  await page.getByRole('link', { name: 'Tables' }).click();
  await expect(card(page, 'AHRS')).toContainText(/Heading\d+\.\d/);
  await expect(card(page, 'Bottom Track')).toBeHidden();

  instrument.dropLinks();
  await expect(page.getByText('Connect to an instrument to view data.')).toBeVisible();
  await button(page, 'No, do not reconnect').click();
  await page.getByRole('link', { name: 'Connection' }).click();
  await button(page, 'Connect').click();
  await page.getByRole('link', { name: 'Tables' }).click();
  await expect(card(page, 'Bottom Track')).toContainText(/Distance\d\d\.\d\d/);

  await button(page, 'Stop').click();
  await expect(page.getByText('Start instrument or select file playback to view data.')).toBeVisible();
  await instrument.stop();
});

test('a tab stays selected when its measurement starts, and profiles are shown beside their values', async ({
  hostedPage: page,
}) => {
  const instrument = await startInstrument();
  await connect(page, instrument.port);
  await page.getByText('Dashboards').click();
  await page.getByRole('link', { name: 'Doppler' }).click();
  await page.getByRole('tab', { name: 'Altimeter' }).click();
  await expect(page.getByText('Start instrument or select file playback')).toBeVisible();
  const coveredTexts = page.getByText(/^(Instrument is not streaming data|No data)$/);
  await expect(coveredTexts.first()).toBeAttached();
  await expect(coveredTexts.filter({ visible: true })).toHaveCount(0);
  await button(page, 'Play').click();
  const numbers = page.locator('.data-card');
  await expect(numbers).toContainText(/Distance from seabed\d+\.\d\d/);
  await button(page, 'Hide').click();
  await expect(numbers).toBeHidden();

  await page.getByRole('tab', { name: 'Current Profile' }).click();
  await expect(page.getByText(/Time Series @ \d/).first()).toBeVisible();
  await button(page, 'Open data table').click();
  await expect(numbers).toContainText(/Values at \d/);

  await button(page, 'Dashboard settings').click();
  await page.getByRole('switch', { name: 'Heatmap' }).click();
  await page.keyboard.press('Escape');
  const profile = page.locator('.column--profiles');
  await button(page, 'Chart settings').nth(3).click();
  await page.getByRole('switch', { name: 'Statistics' }).click();
  await page.keyboard.press('Escape');
  await expect(profile.locator('.statistics')).toContainText(/μ\s*-?\d/);
  await expect(page.locator('.column--heatmaps canvas:visible').first()).toBeVisible();
  const parts = '.q-layout .column :is(button, .statistics, .plot)'; // notices may cover these parts for a while
  expect(await findOverlaps(page, parts)).toEqual([]);
  const tops = await profile
    .locator('.stage')
    .evaluateAll((stages) => stages.map((stage) => stage.getBoundingClientRect().top));
  expect(tops).toEqual(Array(3).fill(tops[0]));
  await instrument.stop();
});

test('a live view without an instrument says what to do', async ({ page }) => {
  expectErrors(page, 'No instrument');
  const errors: string[] = [];
  page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
  await page.goto('/#/charts');
  await expect(page.getByText('Connect to an instrument to view data.')).toBeVisible();
  expect(errors.join()).toContain('No instrument');
});

test('positions far from the start stay readable on a narrow card', async ({ page }) => {
  const positionNed = { x: -12345.678, y: 23456.789, z: -1234.5 };
  const records = Array.from({ length: 300 }, (_, index) => buildIns({ time: index * 100, positionNed }));
  await page.route('**/demo.talvane', (route) => route.fulfill({ body: Buffer.concat(records) }));
  await page.setViewportSize({ width: 440, height: 800 });
  await page.goto('/#/filePlayback');
  await button(page, 'Run default').click();
  await expect(page.getByText('Reading data from file')).toBeVisible();
  await page.goto('/#/tables');

  const row = card(page, 'INS').locator('.k-value', { hasText: 'Position NED' });
  await expect(row).toContainText('-12345.6823456.79-1234.50');
  const gaps = await row.locator('.value, .unit').evaluateAll((cells) => {
    const texts = cells.map((cell) => {
      const range = document.createRange();
      range.selectNodeContents(cell);
      return range.getBoundingClientRect();
    });
    return texts.slice(1).map((text, index) => text.left - texts[index]!.right);
  });
  expect(Math.min(...gaps)).toBeGreaterThan(5);
});
