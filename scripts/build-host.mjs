// Builds the host process and the bridge script into dist/, beside the page.
import { build } from 'esbuild';

const shared = { bundle: true, outdir: 'dist', sourcemap: true };

await Promise.all([
  build({
    ...shared,
    entryPoints: { host: 'src/host/main.ts' },
    outExtension: { '.js': '.mjs' },
    platform: 'node',
    format: 'esm',
    target: 'node20',
    // One file starts faster than many. Packages with native code can't be bundled.
    external: ['serialport', '@napi-rs/keyring'],
    banner: {
      js: "import { createRequire } from 'node:module'; const require = createRequire(import.meta.url);",
    },
  }),
  build({
    ...shared,
    entryPoints: { bridge: 'src/host/page/main.ts' },
    platform: 'browser',
    format: 'iife',
    minify: true,
    target: 'chrome120',
  }),
]);
