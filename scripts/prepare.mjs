// What `npm start` and `npm test` need, and bring when it is missing. Runs before any package is installed.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  accessSync,
  constants,
  existsSync,
  readFileSync,
  readdirSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import path from 'node:path';

const isWindows = process.platform === 'win32';

/** Installs the packages of the lock file, unless just these are there. */
export function preparePackages() {
  if (arePackagesInstalled()) return;
  // The build needs the developers' packages, which a machine set up for production would leave out.
  run('Installing packages', 'npm', ['ci', '--include=dev', '--no-audit', '--no-fund']);
}

/**
 * Builds the page and the host, unless nothing has changed since the last time. True when it did.
 * TALVANE_KEEP_BUILD takes the build that is there, so that no edit disturbs tests that run.
 */
export function prepareBuild() {
  if (process.env.TALVANE_KEEP_BUILD) return false;
  const stamp = 'dist/sources.txt';
  const files = listSources();
  const times = describeTimes(files);
  const saved = readText(stamp) ?? '';
  if (saved.slice(saved.indexOf('\n') + 1) === times) return false;
  // Copying the folder to another computer changes the times of the files, but not their content.
  const content = hashFiles(files);
  if (saved.startsWith(`${content}\n`)) return false;
  const environment = { NODE_ENV: 'production' };
  run('Building the page', process.execPath, ['node_modules/vite/bin/vite.js', 'build'], environment);
  run('Building the host process', process.execPath, ['scripts/build-host.mjs']);
  writeFileSync(stamp, `${content}\n${times}`);
  return true;
}

/** The path of a Chromium-family browser. */
export function prepareBrowser() {
  const browser = findBrowser();
  if (browser) return browser;
  installPackages(
    ['chromium'],
    'Install Chrome, Edge or Chromium, or set TALVANE_BROWSER to the path of your browser.',
  );
  return (
    findBrowser() ??
    fail('The browser was installed but could not be found. Set TALVANE_BROWSER to its path.')
  );
}

/** `programs` gives the package of each program. */
export function preparePrograms(programs) {
  const missing = Object.keys(programs).filter((name) => !findProgram(name));
  const packages = missing.map((name) => programs[name]);
  if (missing.length > 0) installPackages(packages, `Install ${missing.join(', ')}.`);
}

/** `advice` is for a machine on which this program can't install anything. */
function installPackages(packages, advice) {
  const canInstall = process.getuid?.() === 0 && findProgram('apt-get');
  if (!canInstall) fail(`A required program is missing. ${advice}`);
  const environment = { DEBIAN_FRONTEND: 'noninteractive' };
  run('Updating the package lists', 'apt-get', ['update', '-q'], environment);
  const options = ['install', '-q', '-y', '--no-install-recommends'];
  run(`Installing ${packages.join(', ')}`, 'apt-get', [...options, ...packages], environment);
}

function findProgram(name) {
  const folders = process.env.PATH?.split(path.delimiter) ?? [];
  return folders.map((folder) => path.join(folder, name)).find(isProgram);
}

function findBrowser() {
  const { env } = process;
  if (env.TALVANE_BROWSER) {
    const named = isProgram(env.TALVANE_BROWSER) ? env.TALVANE_BROWSER : findProgram(env.TALVANE_BROWSER);
    return named ?? fail(`TALVANE_BROWSER is set to ${env.TALVANE_BROWSER}, which is not a program.`);
  }
  const names = ['google-chrome-stable', 'google-chrome', 'chromium', 'chromium-browser', 'microsoft-edge'];
  const programs = ['Google Chrome', 'Microsoft Edge', 'Chromium'];
  const places = isWindows
    ? [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA].flatMap((folder) => [
        `${folder}\\Google\\Chrome\\Application\\chrome.exe`,
        `${folder}\\Microsoft\\Edge\\Application\\msedge.exe`,
        `${folder}\\Chromium\\Application\\chrome.exe`,
      ])
    : programs.map((program) => `/Applications/${program}.app/Contents/MacOS/${program}`);
  return names.map(findProgram).find(Boolean) ?? places.find(isProgram);
}

function isProgram(file) {
  try {
    accessSync(file, constants.X_OK);
    return statSync(file).isFile();
  } catch {
    return false;
  }
}

/** npm keeps a list of what it has installed. A package for another system may be missing. */
function arePackagesInstalled() {
  const installed = readText('node_modules/.package-lock.json');
  if (!installed) return false;
  const { packages } = JSON.parse(installed);
  const wanted = Object.entries(JSON.parse(readText('package-lock.json')).packages);
  return wanted.every(([place, { version, optional }]) =>
    packages[place] ? packages[place].version === version : optional || place === '',
  );
}

function listSources() {
  const places = ['src', 'public', 'scripts', 'index.html', '.env', 'package-lock.json', 'vite.config.ts'];
  return places
    .flatMap(listFiles)
    .filter((file) => !file.endsWith('.test.ts'))
    .sort();
}

function describeTimes(files) {
  return files.map((file) => `${file} ${statSync(file).size} ${statSync(file).mtimeMs}`).join('\n');
}

function hashFiles(files) {
  const hash = createHash('sha256');
  for (const file of files) hash.update(`${file} ${statSync(file).size}\n`).update(readFileSync(file));
  return hash.digest('hex');
}

function listFiles(place) {
  if (!statSync(place).isDirectory()) return [place];
  const entries = readdirSync(place, { recursive: true, withFileTypes: true });
  return entries.filter((entry) => entry.isFile()).map((entry) => path.join(entry.parentPath, entry.name));
}

function readText(file) {
  return existsSync(file) ? readFileSync(file, 'utf8') : undefined;
}

/** Shows a step's output only when it fails. */
function run(title, program, options, environment = {}) {
  console.log(`${title} ...`);
  const { status, stdout, stderr, error } = spawnSync(program, options, {
    encoding: 'utf8',
    env: { ...process.env, ...environment },
    maxBuffer: Infinity,
    shell: isWindows && program === 'npm', // npm is a script there
  });
  if (status !== 0) fail(`${stdout ?? ''}${stderr ?? ''}${error ?? ''}\nFailed: ${title}`);
}

function fail(reason) {
  console.error(reason);
  process.exit(1);
}
