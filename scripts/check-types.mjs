// Checks all TypeScript projects side by side.
import { spawn } from 'node:child_process';

const compilers = {
  tsc: 'node_modules/typescript/bin/tsc',
  vueTsc: 'node_modules/vue-tsc/bin/vue-tsc.js',
};
const projects = [
  [compilers.tsc, 'tsconfig.plain.json'],
  [compilers.tsc, 'tsconfig.host.json'],
  [compilers.vueTsc, 'tsconfig.page.json'],
  [compilers.vueTsc, 'tsconfig.tests.json'],
];

const codes = await Promise.all(
  projects.map(
    ([compiler, project]) =>
      new Promise((resolve) => {
        const child = spawn(process.execPath, [compiler, '-p', project, '--pretty', 'false'], {
          stdio: 'inherit',
        });
        child.on('exit', resolve);
      }),
  ),
);
process.exitCode = codes.every((code) => code === 0) ? 0 : 1;
