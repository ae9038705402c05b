/*
 * Runs the start scripts in separate Node processes, inside a temporary folder that stands for the
 * project and the user's home. `write` fills the folder with files and fake programs, and
 * `runSteps` calls the exported steps of `prepare.mjs` there. The tests then judge the output, the
 * exit code and the files left behind.
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { afterEach, beforeEach, expect, it } from 'vitest';

const prepare = pathToFileURL(path.resolve('scripts/prepare.mjs')).href;

let folder: string;
beforeEach(() => (folder = mkdtempSync(path.join(tmpdir(), 'first-start-'))));
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Creates missing parent folders. Every file is executable, so a script written here can serve as
 * a program.
 */
function write(file: string, text: string) {
  mkdirSync(path.dirname(path.join(folder, file)), { recursive: true });
  writeFileSync(path.join(folder, file), text, { mode: 0o755 });
}

/** Runs code that uses `prepare.mjs` in a Node that was changed by `disguise`. */
function runSteps(code: string, disguise: string, environment: Record<string, string> = {}) {
  write('disguise.cjs', disguise);
  const program = `const steps = await import(${JSON.stringify(prepare)}); ${code}`;
  // The disguise is loaded with `-r`, so its changes are in place before `prepare.mjs` is
  // imported.
  const options = ['-r', './disguise.cjs', '--input-type=module', '-e', program];
  // PATH holds just the temporary folder, so `npm` can only be the fake one. A test can override
  // both values.
  const env = { HOME: folder, PATH: folder, ...environment };
  return spawnSync(process.execPath, options, { cwd: folder, encoding: 'utf8', env });
}

const lockFile = JSON.stringify({ packages: { 'node_modules/one': { version: '1.0.0' } } });

it.each([
  ['npm succeeds', `mkdir node_modules; echo '${lockFile}' > node_modules/.package-lock.json`, true],
  ['npm fails', 'exit 1', false],
  ['npm fails without reporting it', 'exit 0', false],
])(
  'installs the packages with the certificates of the system, and gives advice if %s',
  (_case, end, works) => {
    write('package-lock.json', lockFile);
    // The fake npm needs the system's PATH for `mkdir`. It records the options it was given before
    // it succeeds or fails.
    write('npm', `#!/bin/sh\nPATH=/usr/bin:/bin\necho "$NODE_OPTIONS" > options\n${end}`);
    // Makes Node appear to know the flag, whichever version runs the tests.
    const flags = "{ value: new Set(['--use-system-ca']) }";
    const { status, stderr } = runSteps(
      'steps.preparePackages();',
      `Object.defineProperty(process, 'allowedNodeEnvironmentFlags', ${flags});`,
      { NODE_OPTIONS: '--no-warnings' },
    );
    expect(readFileSync(path.join(folder, 'options'), 'utf8')).toBe('--no-warnings --use-system-ca\n');
    expect(status).toBe(works ? 0 : 1);
    // The third case exits with 0 but installs nothing, so the exit code of npm alone can't
    // decide.
    expect(stderr).toMatch(works ? /^$/ : /Failed: Installing packages\n.* set NODE_EXTRA_CA_CERTS /);
  },
);

it('runs the simulated instrument without writing into the application’s folder', () => {
  write('node_modules/.package-lock.json', lockFile);
  // The type assertion isn't valid JavaScript, and `fflate` isn't in this folder, so the runner
  // has to deal with both.
  write(
    'main.ts',
    "import { strToU8 } from 'fflate'; console.log(strToU8('a') as Uint8Array, process.argv[2]);",
  );
  const program = path.resolve('scripts/run-ts.mjs');
  const before = readdirSync(folder, { recursive: true });
  const { stdout } = spawnSync(process.execPath, [program, 'main.ts', '--help'], {
    cwd: folder,
    encoding: 'utf8',
  });
  // 97 is the code of "a", and `--help` must reach the program instead of being taken by Node.
  expect(stdout).toBe('Uint8Array(1) [ 97 ] --help\n');
  expect(readdirSync(folder, { recursive: true })).toEqual(before);
});

it.each([
  ['found in the user’s own folder', {}],
  ['named by its app', { TALVANE_BROWSER: 'Applications/Microsoft Edge.app/' }],
])('uses a browser of macOS that is %s', (_case, environment) => {
  const program = path.join(folder, 'Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge');
  // The file is empty, so the browser must be found without being run.
  write(path.relative(folder, program), '');
  const { stdout } = runSteps('console.log(steps.prepareBrowser());', '', environment);
  // The second case names the app by a relative path, so the result is resolved against the folder
  // before comparing.
  expect(path.resolve(folder, stdout.trim())).toBe(program);
});
