// Runs a TypeScript program in Node: node scripts/run-ts.mjs <file> [arguments]
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

// npm writes this file at the end of an installation.
if (!existsSync('node_modules/.package-lock.json')) {
  console.error('The packages are not installed yet. Run `npm start` to install them, then try again.');
  process.exit(1);
}
const { build } = await import('rolldown');

const [entry, ...rest] = process.argv.slice(2);
// The user may not have the right to write into this folder.
const folder = mkdtempSync(path.join(tmpdir(), 'talvane-run-'));
process.on('exit', () => rmSync(folder, { recursive: true, force: true }));
const outfile = path.join(folder, `${path.basename(entry, '.ts')}.mjs`);

/** Packages stay outside the program. It needs their complete addresses, because it is not in this folder. */
const packages = {
  name: 'packages',
  resolveId: (name) =>
    name.startsWith('.') || path.isAbsolute(name) || name === entry
      ? undefined
      : { id: import.meta.resolve(name), external: true },
};
await build({
  input: entry,
  platform: 'node',
  transform: { target: 'node20' },
  plugins: [packages],
  output: { file: outfile, sourcemap: 'inline' },
});
const child = spawn(process.execPath, ['--enable-source-maps', outfile, ...rest], { stdio: 'inherit' });
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal));
child.on('exit', (code, signal) => process.exit(signal ? 1 : code));
