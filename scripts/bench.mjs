// Runs every benchmark, one after the other, so that none disturbs another: npm run bench [name ...]
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { prepareBrowser, prepareBuild, preparePackages } from './prepare.mjs';

preparePackages();
prepareBuild();
process.env.TALVANE_BROWSER = prepareBrowser();

const wanted = process.argv.slice(2);
const programs = readdirSync('tests/bench').filter(
  (file) => file.endsWith('.ts') && (wanted.length === 0 || wanted.some((name) => file.startsWith(name))),
);

const missed = programs.filter((program) => {
  console.log(`\n${program}`);
  return (
    spawnSync(process.execPath, ['scripts/run-ts.mjs', `tests/bench/${program}`], { stdio: 'inherit' })
      .status !== 0
  );
});
if (missed.length > 0) {
  console.log(`\nMissed a goal: ${missed.join(', ')}`);
  process.exitCode = 1;
}
