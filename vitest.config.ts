import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vitest/config';
import { helpTexts } from './scripts/help-texts.ts';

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
    setupFiles: 'tests/patient-waits.ts',
    // No test waits for a time; a busy machine may need some.
    testTimeout: 120_000,
    hookTimeout: 120_000,
  },
});
