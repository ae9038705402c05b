import { quasar } from '@quasar/vite-plugin';
import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vite';

export default defineConfig({
  plugins: [vue(), quasar()],
  build: {
    target: 'chrome120',
    outDir: 'dist/page',
    chunkSizeWarningLimit: 1500,
  },
  worker: { format: 'es' },
});
