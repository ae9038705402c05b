import { quasar } from '@quasar/vite-plugin';
import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vite';
import { billOfMaterials } from './scripts/bill-of-materials.ts';
import { helpTexts } from './scripts/help-texts.ts';
import { releaseLog } from './scripts/release-log.ts';
import { contentPolicy } from './src/host/content-policy.ts';

// The same policy as in the host, so that a violation fails during development too.
const headers = { 'Content-Security-Policy': contentPolicy };

export default defineConfig({
  plugins: [vue(), quasar(), billOfMaterials(), helpTexts(), releaseLog()],
  server: { headers },
  preview: { headers },
  build: {
    target: 'chrome120',
    outDir: 'dist/page',
    chunkSizeWarningLimit: 1500,
  },
  worker: { format: 'es' },
});
