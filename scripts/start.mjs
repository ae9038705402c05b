// npm start: installs and builds what is missing, then opens the application's window.
import { existsSync } from 'node:fs';
import { prepareBrowser, prepareBuild, preparePackages } from './prepare.mjs';

const hostFile = new URL('../dist/host.mjs', import.meta.url);
const hasDisplay = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;

// Checked first, because a new build would delete files that an open window still needs.
const isRunning = existsSync(hostFile) && (await (await import(hostFile.href)).showRunning());
if (isRunning) exitAsSecondStart();

preparePackages();
const browser = hasDisplay && prepareBrowser();
const isNewBuild = prepareBuild();
const { runInWindow, serveTab } = await import(isNewBuild ? `${hostFile.href}?new` : hostFile.href);

// When npm is stopped, it ends its shell, but the shell doesn't end this process.
const shell = process.ppid;
const endWithShell = () => process.ppid === shell || process.kill(process.pid, 'SIGTERM');
if (process.env.npm_lifecycle_event) setInterval(endWithShell, 500).unref();

if (browser) {
  const wasFirst = await runInWindow(browser).catch((error) => {
    console.error(error.message);
    process.exit(1);
  });
  if (!wasFirst) exitAsSecondStart();
  process.exit();
}
console.log('No display was found. Open this address in a Chromium-based browser on this computer:');
console.log(await serveTab());

function exitAsSecondStart() {
  console.log('The application is already open.');
  process.exit();
}
