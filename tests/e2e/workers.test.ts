/*
 * Builds a small page and its worker in memory with the application's Vite configuration, serves
 * them through a route, and compares how five calls of `copy` end.
 */
import { build } from 'vite';
import { contentPolicy } from '../../src/host/content-policy';
import { expect, test } from './application';

declare function copy(type: string): Promise<string[]>;

test('a worker of the built application returns a result, cleans up, and fails its call if it ends unexpectedly', async ({
  page,
}) => {
  const built = await build({
    root: 'tests/e2e/workers',
    configFile: 'vite.config.ts',
    logLevel: 'warn',
    build: { write: false },
  });
  // `build` can also return a list or a watcher. Without an `output`, every request would get 404.
  const files = 'output' in built ? built.output : [];
  await page.route('**/*', (route) => {
    const path = new URL(route.request().url()).pathname.slice(1) || 'index.html';
    const file = files.find(({ fileName }) => fileName === path);
    // This also answers `/missing.js`, which makes the last case fail to load.
    if (!file) return route.fulfill({ status: 404 });
    return route.fulfill({
      body: Buffer.from(file.type === 'chunk' ? file.code : file.source),
      contentType: path.endsWith('.html') ? 'text/html' : 'text/javascript',
      headers: { 'Content-Security-Policy': contentPolicy },
    });
  });
  await page.goto('/');

  const results = await page.evaluate(async () => {
    const types = ['once', 'endlessly', 'close', 'throw later', 'missing'];
    // The calls run side by side, each with its own worker and output file.
    return Promise.all(types.map((type) => copy(type)));
  });
  // Each row holds the ending, the distinct events and the file's content, which is empty unless
  // the copy was completed.
  expect(results).toEqual([
    ['some bytes', 'copying', 'some bytes'],
    ['AbortError: Changed my mind', 'copying', 'canceled', ''],
    ['Error: The worker ended unexpectedly', ''],
    ['Error: Uncaught Error: Too late', ''],
    ['Error: The worker could not be loaded', ''],
  ]);
});
