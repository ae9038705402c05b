import type { Locator } from '@playwright/test';
import { expect, test } from './application';

const backgroundOf = (place: Locator) =>
  place.evaluate((element) => getComputedStyle(element).backgroundColor);

test('high contrast, which removes all backgrounds, still shows what is selected and checked', async ({
  page,
}) => {
  await page.emulateMedia({ forcedColors: 'active' });
  await page.goto('/#/software');
  const menuEntry = (name: string) => page.getByRole('link', { name });
  const option = (name: string) => page.getByRole('button', { name, exact: true });
  await option('On').click();
  const marked = await backgroundOf(menuEntry('Software'));
  expect(marked).not.toBe(await backgroundOf(menuEntry('Support')));
  await expect(option('On')).toHaveCSS('background-color', marked);
  await expect(option('Off')).not.toHaveCSS('background-color', marked);

  await menuEntry('Connection').click();
  await expect(page.getByRole('tab', { name: 'Serial' })).toHaveCSS('background-color', marked);
  const box = page.getByRole('checkbox', { name: 'Command line only' });
  const tick = box.locator('.q-checkbox__bg');
  await expect(tick).not.toHaveCSS('background-color', marked);
  await box.click();
  await expect(tick).toHaveCSS('background-color', marked);
});
