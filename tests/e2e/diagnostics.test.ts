import type { Page } from '@playwright/test';
import { startInstrument } from '../instrument';
import { connect, expect, smallWindow, test } from './application';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

test('older firmware gets its bottom track settings back after a spectrum, even if the application was closed in the meantime', async ({
  hostedPage: page,
}) => {
  const instrument = await startInstrument({ firmware: '4.2' });
  const readMode = () => instrument.talvane.settings.text('BT', 'MODE');
  await connect(page, instrument.port);
  await page.goto(new URL('#/diagnostics', page.url()).href);
  await page.getByLabel('Bandwidth').click();
  await page.getByRole('option', { name: 'Narrowband' }).click();
  await button(page, 'Start spectrum diagnostics').click();
  await button(page, 'Open data table').click();
  await expect(page.locator('.data-card')).toContainText(/Amplitude at \d+ kHz\d+\.\d/);
  expect(readMode()).toBe('FAST_ACQ');
  await page.goto(new URL('#/ins', page.url()).href);
  await expect(page.getByText('No INS data in stream during diagnostics')).toBeVisible();
  await expect(button(page, 'Center map')).toBeEnabled();
  await page.goto(new URL('#/diagnostics', page.url()).href);

  await page.reload();
  await connect(page, instrument.port);
  await page.goto(new URL('#/diagnostics', page.url()).href);
  await expect(page.getByText('Realtime', { exact: true })).toBeVisible();
  await button(page, 'Stop').click();
  await expect(page.getByText('Bottom-track settings restored after the spectrum')).toBeVisible();
  expect(readMode()).toBe('AUTO');
  await instrument.stop();
});

test('all charts of a noise test fit into a small window, and are readable on a page that has to scroll', async ({
  hostedPage: page,
}) => {
  const instrument = await startInstrument();
  await connect(page, instrument.port);
  await page.setViewportSize(smallWindow);
  await page.goto(new URL('#/diagnostics', page.url()).href);
  await page.getByRole('tab', { name: 'Noise test' }).click();
  await button(page, 'Start noise test diagnostics').click();
  await expect(page.getByText('Realtime', { exact: true })).toBeVisible();
  const profiles = page.getByRole('region', { name: 'Noise test current profile diagnostics' });
  await expect(profiles.getByText(/Time Series @ \d/)).toBeVisible();
  await expect(profiles).toBeInViewport({ ratio: 0.99 });

  await button(page, 'Dashboard settings').click();
  await page.getByRole('switch', { name: 'Average (Last 60s)' }).click();
  await expect(profiles).not.toBeInViewport({ ratio: 0.99 });
  const smallest = () =>
    page
      .locator('.noise-test .plot')
      .evaluateAll((plots) => Math.min(...plots.map(({ clientHeight }) => clientHeight)));
  await expect.poll(smallest).toBeGreaterThan(120);
  await instrument.stop();
});
