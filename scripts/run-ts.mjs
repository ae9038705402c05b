// Runs a TypeScript program in Node: node scripts/run-ts.mjs <file> [arguments]
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import path from 'node:path';

// npm writes this file at the end of an installation.
if (!existsSync('node_modules/.package-lock.json')) {
  console.error('The packages are not installed yet. Run `npm start` to install them, then try again.');
  process.exit(1);
}
const { build, stop } = await import('esbuild');

const [entry, ...rest] = process.argv.slice(2);
const outfile = path.resolve(
  'node_modules/.cache/run-ts',
  entry.replace(/[\\/]/g, '_').replace(/\.ts$/, '.mjs'),
);
await build({
  entryPoints: [entry],
  outfile,
  bundle: true,
  platform: 'node',
  format: 'esm',
  target: 'node20',
  packages: 'external',
  sourcemap: 'inline',
});
await stop(); // while esbuild is running, Windows can't update it
const child = spawn(process.execPath, ['--enable-source-maps', outfile, ...rest], { stdio: 'inherit' });
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal));
child.on('exit', (code, signal) => process.exit(signal ? 1 : code));
