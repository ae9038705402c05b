import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vitest/config';
import { helpTexts } from './scripts/help-texts.ts';

// A component that was built for production can't be tested.
process.env.NODE_ENV = 'test';

// Node's own storage, where it has one, would stand in the way of the one that a test brings.
const withoutStorage = '--no-experimental-webstorage';

// Tests run in Node. One that mounts a component asks for a DOM in its first line:
// `// @vitest-environment happy-dom`.
export default defineConfig({
  plugins: [vue(), helpTexts()],
  // In Node, the toolkit would offer its build for servers, which mounts nothing.
  resolve: { alias: [{ find: /^quasar$/, replacement: 'quasar/dist/quasar.client.js' }] },
  test: {
    include: ['src/**/*.test.ts', 'tests/**/*.test.ts'],
    exclude: ['tests/e2e/**'], // these run in a real browser
    environment: 'node',
    execArgv: process.allowedNodeEnvironmentFlags.has(withoutStorage) ? [withoutStorage] : [],
    setupFiles: ['tests/patient-waits.ts', 'tests/expected-errors.ts'],
    silent: 'passed-only', // `--silent=false` shows what all tests log
    // No test waits for a time; a busy machine may need some.
    testTimeout: 30_000,
    hookTimeout: 30_000,
  },
});
