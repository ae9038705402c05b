import { createHash } from 'node:crypto';
import { mkdirSync, rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import path from 'node:path';

/** Asks the application that already runs with this profile to show itself. False when there is none. */
export function showRunningInstance(profileFolder: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(callAddress(profileFolder));
    socket.on('end', () => resolve(true)).resume();
    socket.on('error', () => resolve(false));
  });
}

/** Answers the calls of later starts. */
export function answerLaterStarts(profileFolder: string, show: () => void): void {
  const address = callAddress(profileFolder);
  mkdirSync(profileFolder, { recursive: true, mode: 0o700 });
  if (process.platform !== 'win32') rmSync(address, { force: true }); // of a host that was killed
  createServer((socket) => {
    socket.end();
    show();
  })
    .listen(address)
    .unref();
}

function callAddress(profileFolder: string): string {
  if (process.platform !== 'win32') return path.join(profileFolder, 'host.sock');
  return `\\\\.\\pipe\\korvel-talvane-${createHash('sha256').update(profileFolder).digest('hex')}`;
}
