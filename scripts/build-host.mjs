// Builds the host process and the bridge script into dist/, beside the page.
import { build } from 'rolldown';

await build([
  {
    input: { host: 'src/host/main.ts' },
    platform: 'node',
    transform: { target: 'node20' },
    // One file starts faster than many. Packages with native code can't be bundled.
    external: ['serialport', '@napi-rs/keyring'],
    output: { dir: 'dist', entryFileNames: '[name].mjs', codeSplitting: false, sourcemap: true },
  },
  {
    input: { bridge: 'src/host/page/main.ts' },
    platform: 'browser',
    transform: { target: 'chrome120' },
    output: { dir: 'dist', format: 'iife', minify: true, sourcemap: true },
  },
]);
