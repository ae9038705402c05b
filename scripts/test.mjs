// npm test: installs what is missing, then runs all checks and tests. The last line counts the tests.
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import path from 'node:path';
import { prepareBrowser, preparePackages, preparePrograms } from './prepare.mjs';

if (process.platform !== 'linux') {
  console.error(
    'The tests run only on Linux: they need virtual serial lines and a virtual screen. On this system, you can run `npm run check:types`, `npm run lint` and `npm run check:modules`.',
  );
  process.exit(1);
}

const counts = { passed: 0, failed: 0 };
const unitResults = 'node_modules/.cache/unit-tests.json';
const browserResults = 'node_modules/.cache/browser-tests.json';

preparePackages();
prepareBrowser();
// A virtual screen, a window manager for the tests of the window, and virtual serial lines.
preparePrograms({ Xvfb: 'xvfb', jwm: 'jwm', socat: 'socat' });

// Temporary files of the tests and their browsers. Deleted at the end, except for the cache that speeds up
// the next run.
const commonFolder = tmpdir();
const temporaryFolder = mkdtempSync(path.join(commonFolder, 'talvane-test-'));
process.on('exit', () => rmSync(temporaryFolder, { recursive: true, force: true, maxRetries: 5 }));
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => process.exit(1));

// Linting takes the longest, and uses one core: the unit tests run at the same time, and have priority.
const linting = check('lint', 'nice npm run lint');
await Promise.all([
  check('build', 'npm run build'),
  check('types', 'npm run check:types'),
  check('format', 'npm run format:check'),
  check('modules', 'npm run check:modules'),
]);
await testUnits('unit tests');
// Most users have a newer Node than the oldest one that is supported.
const newerNode = findNewerNode();
if (newerNode)
  await testUnits(`host tests on Node ${newerNode.version}`, newerNode.program, 'src/host tests/*.test.ts');
await linting;
await test('browser tests', 'npx playwright test --reporter=dot,json', () => {
  const { expected, unexpected } = readResults(browserResults).stats;
  return [expected, unexpected];
});

console.log(`\n${counts.passed} passed, ${counts.failed} failed`);
process.exitCode = counts.failed > 0 ? 1 : 0;

function testUnits(name, node = process.execPath, files = '') {
  const options = `--no-color --reporter=dot --reporter=json --outputFile.json=${unitResults}`;
  return test(name, `"${node}" node_modules/vitest/vitest.mjs run ${options} ${files}`, () => {
    const { numPassedTests, numFailedTests } = readResults(unitResults);
    return [numPassedTests, numFailedTests];
  });
}

/** Returns the newest Node on the PATH or of nvm. Returns undefined if no version is newer than the running one. */
function findNewerNode() {
  const versions = `${process.env.NVM_DIR ?? `${homedir()}/.nvm`}/versions/node`;
  const folders = existsSync(versions) ? readdirSync(versions).map((name) => `${versions}/${name}/bin`) : [];
  const versionOf = (program) =>
    String(spawnSync(program, ['-p', 'process.versions.node']).stdout ?? '').trim();
  return [...process.env.PATH.split(path.delimiter), ...folders]
    .map((folder) => ({ program: `${folder}/node`, version: versionOf(`${folder}/node`) }))
    .filter(({ version }) => parseInt(version) > parseInt(process.versions.node))
    .sort((one, other) => parseInt(other.version) - parseInt(one.version))[0];
}

/** A check that fails counts as one failed test. */
async function check(name, command) {
  if (!(await run(name, command))) counts.failed += 1;
}

async function test(name, command, readCounts) {
  rmSync(unitResults, { force: true });
  rmSync(browserResults, { force: true });
  const isGood = await run(name, command);
  let [passed, failed] = [0, 0];
  try {
    [passed, failed] = readCounts();
  } catch {
    // There are no results, because the tests didn't start.
  }
  counts.passed += passed;
  // Some failures belong to no single test, such as a file that can't be loaded.
  counts.failed += isGood ? failed : Math.max(failed, 1);
}

/** Prints one line for each step, and the step's output only if the step fails. */
function run(name, command) {
  const start = performance.now();
  const child = spawn(command, {
    shell: true,
    stdio: ['ignore', 'pipe', 'pipe'],
    env: {
      ...process.env,
      TMPDIR: temporaryFolder,
      PLAYWRIGHT_TRANSFORM_CACHE_DIR: path.join(
        commonFolder,
        `playwright-transform-cache-${process.geteuid()}`,
      ),
      PLAYWRIGHT_JSON_OUTPUT_FILE: browserResults,
    },
  });
  const output = [];
  child.stdout.on('data', (text) => output.push(text));
  child.stderr.on('data', (text) => output.push(text));
  return new Promise((resolve) => {
    child.on('close', (code) => {
      const seconds = ((performance.now() - start) / 1000).toFixed(1);
      console.log(`${code === 0 ? '✓' : '✗'} ${name} (${seconds} s)`);
      if (code !== 0) console.log(Buffer.concat(output).toString());
      resolve(code === 0);
    });
  });
}

function readResults(file) {
  return JSON.parse(readFileSync(file, 'utf8'));
}
