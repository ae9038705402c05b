import type { Page } from '@playwright/test';
import { expect, test } from './application';

async function openLoginForm(page: Page) {
  await page.locator('.q-layout').waitFor(); // a change of the address before the first screen would be missed
  await page.goto(new URL('#/connection', page.url()).href);
  await page.getByRole('tab', { name: 'Network' }).click();
  await page.keyboard.press('Control+Alt+KeyN'); // the login can be set in advanced mode alone
  return { username: page.getByLabel('Username'), password: page.getByLabel('Password') };
}

test("the instrument's login is there again after a restart, and nobody can read it in the browser's storage", async ({
  hostedPage: page,
}) => {
  const login = await openLoginForm(page);
  await expect(login.username).toHaveValue('pavrum');
  await login.username.fill('somebody');
  await login.password.fill('hunter2');
  const saved = () => page.evaluate(() => JSON.stringify({ ...localStorage }));
  await expect.poll(async () => (await saved()).match(/protected/g)).toHaveLength(2);
  const before = await saved();

  await page.reload();
  const restored = await openLoginForm(page);
  await expect(restored.username).toHaveValue('somebody');
  await expect(restored.password).toHaveValue('hunter2');
  expect(before + (await saved())).not.toMatch(/somebody|hunter2/);

  const keys = await page.evaluate(async () => {
    const request = indexedDB.open('korvel-talvane-keys');
    await new Promise((resolve) => (request.onsuccess = resolve));
    const stored = request.result.transaction('keys').objectStore('keys').getAll();
    await new Promise((resolve) => (stored.onsuccess = resolve));
    return stored.result.map(({ extractable }: CryptoKey) => extractable);
  });
  expect(keys).toEqual([false]);
});
