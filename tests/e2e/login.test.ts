import type { Page } from '@playwright/test';
import { expect, startHost, test } from './application';

async function openLoginForm(page: Page) {
  await page.locator('.q-layout').waitFor(); // before the first screen, a change of the address would be ignored
  await page.goto(new URL('#/connection', page.url()).href);
  await page.getByRole('tab', { name: 'Network' }).click();
  await page.keyboard.press('Control+Alt+KeyN'); // the login can be set only in advanced mode
  return { username: page.getByLabel('Username'), password: page.getByLabel('Password') };
}

test('without a key store, the login is kept until the application ends, and the form says so', async ({
  page,
}) => {
  // A new host, because other tests would receive the login from theirs.
  const { host, address } = await startHost();
  await page.goto(address);
  const login = await openLoginForm(page);
  await expect(login.username).toHaveValue('pavrum');
  await login.username.fill('somebody');
  await login.password.fill('hunter2');
  await expect(page.getByText('Kept only until you close the application')).toBeVisible();

  await page.reload();
  const restored = await openLoginForm(page);
  await expect(restored.username).toHaveValue('somebody');
  await expect(restored.password).toHaveValue('hunter2');
  expect(await page.evaluate(() => JSON.stringify({ ...localStorage }))).not.toMatch(/somebody|hunter2/);
  host.kill();
});
