import { defineConfig } from '@playwright/test';
import { prepareBrowser } from './scripts/prepare.mjs';

// The tests run in the same browser as the application.
process.env.TALVANE_BROWSER = prepareBrowser();
// Without this, Playwright would use a configured proxy even for local addresses.
process.env.NO_PROXY = process.env.no_proxy = '127.0.0.1,localhost';
// With another locale, the browser can't open files whose path contains an umlaut.
process.env.LC_ALL = 'C.UTF-8';

export default defineConfig({
  testDir: 'tests/e2e',
  globalSetup: './tests/e2e/build.js',
  fullyParallel: true,
  // Long limits, because a busy machine is slow. No test waits for a fixed time.
  timeout: 180_000,
  expect: { timeout: 40_000 },
  forbidOnly: Boolean(process.env.CI),
  reporter: 'list',
  use: {
    actionTimeout: 40_000, // the same limit as `expect`
    viewport: { width: 1200, height: 800 },
    launchOptions: { executablePath: process.env.TALVANE_BROWSER },
    screenshot: 'only-on-failure',
    trace: 'retain-on-failure',
  },
});
