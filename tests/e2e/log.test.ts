import { expect, expectErrors, test } from './application';
import { bundleForPage } from '../bundle';

test('an error is in the log after a restart, and the settings are unchanged', async ({
  hostedPage: page,
}) => {
  expectErrors(page, 'Lost in the deep');
  const readLog = () =>
    page.evaluate(async () => {
      const database = await new Promise<IDBDatabase>((resolve, reject) => {
        const request = indexedDB.open('korvel-talvane-db');
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
      const request = database.transaction('logs').objectStore('logs').getAll();
      await new Promise((resolve) => (request.onsuccess = resolve));
      database.close();
      return request.result;
    });

  await expect(page.locator('#app')).not.toBeEmpty();
  await page.evaluate(() => setTimeout(() => reportError(new Error('Lost in the deep'))));
  await expect.poll(readLog).toHaveLength(1);
  const settings = await page.evaluate(() => ({ ...localStorage }));

  await page.reload();
  await expect(page.locator('#app')).not.toBeEmpty();
  expect(await readLog()).toMatchObject([
    {
      type: 'ERROR',
      message: expect.stringContaining('Lost in the deep'),
      appVersion: expect.any(String),
      osInfo: { platform: process.platform },
      userAgent: { browser: {} },
    },
  ]);
  expect(await page.evaluate(() => ({ ...localStorage }))).toMatchObject(settings);
});

test('formatted text is shown without harmful parts, and its links open outside the application', async ({
  page,
}) => {
  const program = await bundleForPage(`
        import { createApp, h, ref, resolveDirective, withDirectives } from 'vue';
        import { installSafeHtml } from './src/core/start-up/safe-html';
        const text = ref('');
        const app = createApp(() => withDirectives(h('main'), [[resolveDirective('safe-html'), text.value]]));
        installSafeHtml(app);
        app.mount(document.body);
        globalThis.show = (html) => (text.value = html);`);
  await page.setContent('<body></body>');
  await page.addScriptTag({ content: program });
  const shown = async (html: string) => {
    await page.evaluate((text) => (globalThis as unknown as { show(html: string): void }).show(text), html);
    return page.locator('main').innerHTML();
  };
  expect(
    await shown(
      '<p onclick="x()">a <a href="https://a.example" target="_self">b</a></p><script>x()</script>',
    ),
  ).toBe('<p>a <a href="https://a.example" target="_blank">b</a></p>');
  expect(await shown('<img src="x" onerror="x()"><b>new</b>')).toBe('<img src="x"><b>new</b>');
});
