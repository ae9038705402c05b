import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vitest/config';
import { helpTexts } from './scripts/help-texts.ts';

// Components that were built for production can't be tested.
process.env.NODE_ENV = 'test';

// Newer versions of Node have their own storage, which would replace the one that a test provides.
const withoutStorage = '--no-experimental-webstorage';

// Tests run in Node. A test that mounts a component requests a DOM in its first line:
// `// @vitest-environment happy-dom`.
export default defineConfig({
  plugins: [vue(), helpTexts()],
  // In Node, the toolkit would otherwise use its build for servers, which can't mount components.
  resolve: { alias: [{ find: /^quasar$/, replacement: 'quasar/dist/quasar.client.js' }] },
  test: {
    include: ['src/**/*.test.ts', 'tests/**/*.test.ts'],
    exclude: ['tests/e2e/**'], // these run in a real browser
    environment: 'node',
    execArgv: process.allowedNodeEnvironmentFlags.has(withoutStorage) ? [withoutStorage] : [],
    setupFiles: ['tests/wait-limits.ts', 'tests/expected-errors.ts'],
    silent: 'passed-only', // `--silent=false` shows what all tests log
    // Long limits, because a busy machine is slow. No test waits for a fixed time.
    testTimeout: 30_000,
    hookTimeout: 30_000,
  },
});
