/*
 * Takes the command lines of the npm scripts from package.json and runs them in a child Node that
 * pretends to have another version. The exit status and the first line of the error output show
 * whether the version was accepted. The last test starts scripts/run-ts.mjs itself and expects the
 * advice to install the packages. All of them use one temporary folder, which exists from before
 * the first test until after the last.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import packageInfo from '../package.json';

let folder: string;
beforeAll(() => (folder = mkdtempSync(path.join(tmpdir(), 'node-version-'))));
afterAll(() => rmSync(folder, { recursive: true }));

/** Runs the command in a Node that reports this version. `--check` prevents the program from really starting. */
function startWith(version: string, command: string) {
  const disguise = path.join(folder, `${version}.cjs`);
  // A plain assignment cannot replace `process.versions`, so the property is defined anew; the
  // spread keeps the other entries, such as that of V8.
  const versions = `{ value: { ...process.versions, node: '${version}' } }`;
  writeFileSync(disguise, `Object.defineProperty(process, 'versions', ${versions});`);
  // `process.execPath` takes the place of the leading `node`. Splitting at spaces requires
  // commands without quoted arguments.
  const options = command.replace(/^node /, '').split(' ');
  // Node preloads modules in the given order, so whatever the command itself preloads already sees
  // the simulated version.
  const { status, stderr } = spawnSync(process.execPath, ['--check', '-r', disguise, ...options], {
    encoding: 'utf8',
  });
  // Without any error output, the split returns one empty string, which is the message expected
  // for supported versions.
  return { hasStarted: status === 0, message: stderr.split('\n')[0] };
}

const { start, test, instrument, build, bench } = packageInfo.scripts;

it.each([
  ['12.22.12', false],
  ['18.20.8', false],
  ['20.18.3', false],
  ['20.19.0', true],
  ['21.7.3', false],
  ['22.11.0', false],
  ['22.12.0', true],
  ['24.1.0', true],
])('starts with Node %s: %s', (version, isSupported) => {
  const needed = 'This application needs Node 20 (20.19 or later), or Node 22.12 or later.';
  const message = isSupported ? '' : `${needed} This is Node ${version}.`;
  expect(startWith(version, start)).toEqual({ hasStarted: isSupported, message });
});

it.each([test, instrument, build, bench])('also checks the version before %s', (command) => {
  expect(startWith('18.20.8', command).hasStarted).toBe(false);
});

it('says what is missing if the simulated instrument is started before the packages are installed', () => {
  const program = path.resolve('scripts/run-ts.mjs');
  const { status, stderr } = spawnSync(process.execPath, [program, 'main.ts'], {
    cwd: folder,
    encoding: 'utf8',
  });
  const message = 'The packages are not installed yet. Run `npm start` to install them, then try again.\n';
  expect({ status, stderr }).toEqual({ status: 1, stderr: message });
});
