// Checks all TypeScript projects side by side.
import { spawn } from 'node:child_process';

const projects = [
  ['tsc', 'tsconfig.plain.json'],
  ['tsc', 'tsconfig.host.json'],
  ['vue-tsc', 'tsconfig.page.json'],
  ['vue-tsc', 'tsconfig.tests.json'],
];

const codes = await Promise.all(
  projects.map(
    ([compiler, project]) =>
      new Promise((resolve) => {
        const child = spawn(`node_modules/.bin/${compiler}`, ['-p', project, '--pretty', 'false'], {
          stdio: 'inherit',
          shell: process.platform === 'win32',
        });
        child.on('exit', resolve);
      }),
  ),
);
process.exitCode = codes.every((code) => code === 0) ? 0 : 1;
