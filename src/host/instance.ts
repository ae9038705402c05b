import { createHash, randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, readdirSync, rmSync } from 'node:fs';
import { link } from 'node:fs/promises';
import { connect, createServer, type Server } from 'node:net';
import path from 'node:path';

interface RunningHost {
  show(): void;
  /** Whoever starts now needs a window of its own, once this one has gone. */
  isClosing(): boolean;
}

const closingNotice = 'closing';

/**
 * Asks the application that already runs with this profile to show itself. False when there is none, or none any more:
 * one that is closing is waited for.
 */
export function showRunningInstance(profileFolder: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(callAddress(profileFolder, findLastNumber(profileFolder)));
    let isShown = true;
    socket.on('data', () => (isShown = false));
    socket.on('end', () => resolve(isShown));
    socket.on('error', () => resolve(false));
  });
}

/**
 * Makes this host the one that runs with the profile and answers later starts. False when there is another, which
 * shows itself then: of several that start at the same moment, one is told true.
 */
export async function claimProfile(profileFolder: string, host: RunningHost): Promise<boolean> {
  mkdirSync(profileFolder, { recursive: true, mode: 0o700 });
  for (;;) {
    const number = findLastNumber(profileFolder) + 1;
    if (await showRunningInstance(profileFolder)) return false;
    const server = createServer((socket) => {
      socket.on('error', () => {}); // the caller has gone
      if (host.isClosing()) {
        socket.write(closingNotice); // and it ends with this process
        return;
      }
      socket.end();
      host.show();
    }).unref();
    try {
      if (await listen(server, profileFolder, number)) return true;
    } catch (error) {
      console.error('If you start the application again, it cannot find this window:', error);
      return true; // no reason to open none
    }
    server.close();
  }
}

// A host that was killed leaves its socket behind. To remove that could hit the socket of another start, which has
// just done the same. So each host takes the next number: that succeeds once, and the highest number counts.

async function listen(server: Server, profileFolder: string, number: number): Promise<boolean> {
  const address = callAddress(profileFolder, number);
  if (process.platform === 'win32') {
    return succeedsUnless('EADDRINUSE', () => once(server.listen(address), 'listening'));
  }
  // It has its number only once it answers, or another start could take it for a dead one.
  const unnumbered = path.join(profileFolder, `${randomUUID().slice(0, 8)}.sock`);
  await once(server.listen(unnumbered), 'listening');
  const isNumbered = await succeedsUnless('EEXIST', () => link(unnumbered, address));
  rmSync(unnumbered);
  if (!isNumbered) return false;
  const numbers = listNumbers(profileFolder);
  const isLast = Math.max(...numbers) === number;
  const dead = isLast ? numbers.filter((other) => other < number) : [number];
  for (const other of dead) rmSync(callAddress(profileFolder, other), { force: true });
  return isLast;
}

async function succeedsUnless(code: string, act: () => Promise<unknown>): Promise<boolean> {
  try {
    await act();
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === code) return false;
    throw error;
  }
}

function findLastNumber(profileFolder: string): number {
  return Math.max(0, ...listNumbers(profileFolder));
}

function listNumbers(profileFolder: string): number[] {
  if (process.platform === 'win32') return [];
  try {
    return readdirSync(profileFolder).flatMap((name) => Number(/^host-(\d+)\.sock$/.exec(name)?.[1] ?? []));
  } catch {
    return []; // the profile's first start
  }
}

function callAddress(profileFolder: string, number: number): string {
  if (process.platform !== 'win32') return path.join(profileFolder, `host-${number}.sock`);
  return `\\\\.\\pipe\\korvel-talvane-${createHash('sha256').update(profileFolder).digest('hex')}`;
}
