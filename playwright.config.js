import { defineConfig } from '@playwright/test';
import { prepareBrowser } from './scripts/prepare.mjs';

// The tests' browser is the application's own.
process.env.TALVANE_BROWSER = prepareBrowser();
// Playwright would ask a proxy even for this machine.
process.env.NO_PROXY = process.env.no_proxy = '127.0.0.1,localhost';
// Without it, the browser doesn't find a file whose path has an umlaut.
process.env.LC_ALL = 'C.UTF-8';

export default defineConfig({
  testDir: 'tests/e2e',
  globalSetup: './tests/e2e/build.js',
  fullyParallel: true,
  // No test waits for a time; a busy machine may need some.
  timeout: 180_000,
  expect: { timeout: 40_000 },
  forbidOnly: Boolean(process.env.CI),
  reporter: 'list',
  use: {
    actionTimeout: 40_000, // as `expect`
    viewport: { width: 1200, height: 800 },
    launchOptions: { executablePath: process.env.TALVANE_BROWSER },
    screenshot: 'only-on-failure',
    trace: 'retain-on-failure',
  },
});
