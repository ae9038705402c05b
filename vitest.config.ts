import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vitest/config';

// Tests run in Node. One that mounts a component asks for a DOM in its first line:
// `// @vitest-environment happy-dom`.
export default defineConfig({
  plugins: [vue()],
  test: {
    include: ['src/**/*.test.ts', 'tests/**/*.test.ts'],
    environment: 'node',
    server: { deps: { inline: ['quasar'] } },
  },
});
