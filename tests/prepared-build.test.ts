/*
 * Checks in which cases `prepareBuild` of scripts/prepare.mjs builds, with a temporary folder of
 * tiny files as the project. Each call runs in a new Node process inside that folder, so nothing
 * is remembered except in files. The expectations depend on their order, as each call finds what
 * the one before has left.
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, it } from 'vitest';

const prepare = pathToFileURL(path.resolve('scripts/prepare.mjs')).href;

it('keeps the build of a folder that was copied, and builds again after an edit', () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'talvane-'));
  const write = (file: string, text = '') => {
    mkdirSync(path.dirname(path.join(folder, file)), { recursive: true });
    writeFileSync(path.join(folder, file), text);
  };
  const isBuilt = () => {
    // The result comes back as the exit code: 10 for a build, 20 for none.
    const program = `import(${JSON.stringify(prepare)}).then((steps) => process.exit(steps.prepareBuild() ? 10 : 20))`;
    // Replaces a value that the environment of the test run may contain.
    const env = { ...process.env, TALVANE_KEEP_BUILD: '' };
    return spawnSync(process.execPath, ['-e', program], { cwd: folder, env }).status === 10;
  };
  for (const file of ['public/a', 'index.html', '.env', 'package-lock.json', 'vite.config.ts']) write(file);
  for (const program of ['node_modules/vite/bin/vite.js', 'scripts/build-host.mjs', 'dist/host.mjs'])
    write(program);
  write('src/main.ts', 'one');

  expect(isBuilt()).toBe(true);
  expect(isBuilt()).toBe(false);
  // Sets the file's times to one second after the start of 1970, as a copy may change them too.
  // The content is still `one`, so no build is due.
  utimesSync(path.join(folder, 'src/main.ts'), 1, 1);
  expect(isBuilt()).toBe(false);
  write('src/main.ts', 'two');
  expect(isBuilt()).toBe(true);
  rmSync(folder, { recursive: true });
});
