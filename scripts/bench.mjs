// Runs every benchmark, one after the other, so that none disturbs another: npm run bench [name ...]
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync } from 'node:fs';
import { prepareBrowser, prepareBuild, preparePackages } from './prepare.mjs';

preparePackages();
prepareBuild();
process.env.TALVANE_BROWSER = prepareBrowser();

/** Other programs slow a benchmark down, so a goal counts as missed only if this many runs in a row miss it. */
const maxRuns = 5;

const wanted = process.argv.slice(2);
const programs = readdirSync('tests/bench').filter(
  (file) =>
    file.endsWith('.ts') &&
    file !== 'report.ts' &&
    (wanted.length === 0 || wanted.some((name) => file.startsWith(name))),
);

const missed = [];
for (const program of programs) {
  console.log(`\n${program}`);
  let goals = await runBenchmark(program);
  for (let count = 1; count < maxRuns && goals.length > 0; count += 1) {
    console.log('A goal was missed. Running once more:');
    const again = await runBenchmark(program);
    goals = goals.filter((goal) => again.includes(goal));
  }
  missed.push(...goals.map((goal) => `${program}: ${goal}`));
}
if (missed.length > 0) {
  console.log(`\nMissed:\n${missed.join('\n')}`);
  process.exitCode = 1;
}

/** Returns the goals that one run of the benchmark misses, as printed by `tests/bench/report.ts`. */
async function runBenchmark(program) {
  const child = spawn(process.execPath, ['scripts/run-ts.mjs', `tests/bench/${program}`], {
    stdio: ['inherit', 'pipe', 'inherit'],
  });
  let output = '';
  child.stdout.setEncoding('utf8').on('data', (text) => {
    output += text;
    process.stdout.write(text);
  });
  const [code] = await once(child, 'close');
  const goals = [...output.matchAll(/^✗ (.*): /gm)].map(([, goal]) => goal);
  return code === 0 || goals.length > 0 ? goals : ['the benchmark failed'];
}
