// Installs and builds what `npm start` and `npm test` need. Runs before any package is installed.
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

/** Older versions of npm don't print why they failed, so this covers the likely reasons. */
const installAdvice =
  'Check the internet connection, or try the newest version of Node. If your company inspects encrypted ' +
  'connections and that does not help, set NODE_EXTRA_CA_CERTS to the path of its certificate (a PEM file).';

/** Installs the packages of the lock file, unless exactly these versions are installed. */
export function preparePackages() {
  if (arePackagesInstalled()) return;
  const title = 'Installing packages';
  // The build needs the development packages, which npm omits on a machine that is set up for production.
  const options = ['ci', '--include=dev', '--no-audit', '--no-fund'];
  // Some companies inspect encrypted connections. Only the system knows their certificate. Node 20 lacks this option.
  const option = process.allowedNodeEnvironmentFlags.has('--use-system-ca') ? ' --use-system-ca' : '';
  run(title, 'npm', options, { NODE_OPTIONS: `${process.env.NODE_OPTIONS ?? ''}${option}` }, installAdvice);
  // Some versions of npm report a failure as success. npm writes this file at the end of an installation.
  if (!existsSync('node_modules/.package-lock.json')) fail(`Failed: ${title}\n${installAdvice}`);
}

/**
 * Builds the page and the host, unless no source has changed since the last build. Returns true after a new
 * build.
 * If TALVANE_KEEP_BUILD is set, the existing build is used, so that no edit disturbs running tests.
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

/** Returns the path of a Chromium-based browser. Installs Chromium if there is none. */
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

/** @param programs the package of each program */
export function preparePrograms(programs) {
  const missing = Object.keys(programs).filter((name) => !findProgram(name));
  const packages = missing.map((name) => programs[name]);
  if (missing.length > 0) installPackages(packages, `Install ${missing.join(', ')}.`);
}

/** @param advice printed if this script can't install packages on this machine */
function installPackages(packages, advice) {
  const canInstall = process.getuid?.() === 0 && findProgram('apt-get');
  if (!canInstall) fail(`A required program is missing. ${advice}`);
  const environment = { DEBIAN_FRONTEND: 'noninteractive' };
  run('Updating the package lists', 'apt-get', ['update', '-q'], environment);
  const options = ['install', '-q', '-y', '--no-install-recommends'];
  run(`Installing ${packages.join(', ')}`, 'apt-get', [...options, ...packages], environment);
}

function findProgram(name) {
  const file = isWindows && path.extname(name) === '' ? `${name}.exe` : name;
  const folders = process.env.PATH?.split(path.delimiter) ?? [];
  return folders.map((folder) => path.join(folder, file)).find(isProgram);
}

function findBrowser() {
  const { env } = process;
  const named = env.TALVANE_BROWSER;
  if (named) {
    const found = [named, programOfApp(named)].find(isProgram) ?? findProgram(named);
    return found ?? fail(`TALVANE_BROWSER is set to ${named}, which is not a program.`);
  }
  const names = ['google-chrome-stable', 'google-chrome', 'chromium', 'chromium-browser', 'microsoft-edge'];
  const apps = ['Google Chrome.app', 'Microsoft Edge.app', 'Chromium.app'];
  const places = isWindows
    ? [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA].flatMap((folder) => [
        `${folder}\\Google\\Chrome\\Application\\chrome.exe`,
        `${folder}\\Microsoft\\Edge\\Application\\msedge.exe`,
        `${folder}\\Chromium\\Application\\chrome.exe`,
      ])
    : ['/Applications', `${env.HOME}/Applications`].flatMap((folder) =>
        apps.map((app) => programOfApp(`${folder}/${app}`)),
      );
  return names.map(findProgram).find(Boolean) ?? places.find(isProgram);
}

/** On macOS, an app is a folder. */
function programOfApp(app) {
  return path.join(app, 'Contents/MacOS', path.basename(app, '.app'));
}

function isProgram(file) {
  try {
    accessSync(file, constants.X_OK);
    return statSync(file).isFile();
  } catch {
    return false;
  }
}

/** npm lists the installed packages in this file. Optional packages may be missing: they are for other systems. */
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

/** Prints the output of a step, and the advice, only if the step fails. */
function run(title, program, options, environment = {}, advice = '') {
  console.log(`${title} ...`);
  const settings = { encoding: 'utf8', env: { ...process.env, ...environment }, maxBuffer: Infinity };
  // On Windows, npm is a script, which needs a shell. Newer versions of Node want one text for a shell.
  const { status, stdout, stderr, error } =
    isWindows && program === 'npm'
      ? spawnSync([program, ...options].join(' '), { ...settings, shell: true })
      : spawnSync(program, options, settings);
  if (status !== 0) fail(`${stdout ?? ''}${stderr ?? ''}${error ?? ''}\nFailed: ${title}\n${advice}`);
}

function fail(reason) {
  console.error(reason);
  process.exit(1);
}
