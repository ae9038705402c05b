import { defineConfig } from '@playwright/test';
import { prepareBrowser } from './scripts/prepare.mjs';

// The tests' browser is the application's own.
process.env.TALVANE_BROWSER = prepareBrowser();

export default defineConfig({
  testDir: 'tests/e2e',
  globalSetup: './tests/e2e/build.js',
  fullyParallel: true,
  timeout: 60_000, // a busy machine takes its time to start a browser
  forbidOnly: Boolean(process.env.CI),
  reporter: 'list',
  use: {
    viewport: { width: 1200, height: 800 },
    launchOptions: { executablePath: process.env.TALVANE_BROWSER },
    screenshot: 'only-on-failure',
    trace: 'retain-on-failure',
  },
});
