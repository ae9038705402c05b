import { createHash, randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, readdirSync, rmSync } from 'node:fs';
import { link } from 'node:fs/promises';
import { connect, createServer, type Server } from 'node:net';
import path from 'node:path';

const closingNotice = 'closing';
/** The user is notified if the running application has not answered after this time. */
const slowAnswerMs = 5000;

/**
 * Asks the application that is already running with this profile to show its window. Returns false if none is
 * running. If the running application is closing, waits for its end and returns false.
 */
export function showRunningInstance(profileFolder: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(callAddress(profileFolder, findLastNumber(profileFolder)));
    let isShown = true;
    socket.on('data', () => (isShown = false));
    socket.on('end', () => resolve(isShown));
    socket.on('error', (error) => resolve(isForbidden(error)));
    const remind = () => console.log('Waiting for the application that is already open or still closing ...');
    const timer = setTimeout(remind, slowAnswerMs);
    socket.on('close', () => clearTimeout(timer));
  });
}

/**
 * Windows doesn't connect a start without administrator rights to an application that has them. On Linux, the same
 * errors can come from the socket of a host that was killed.
 */
function isForbidden({ code }: NodeJS.ErrnoException): boolean {
  if (process.platform !== 'win32' || !['EPERM', 'EACCES'].includes(code!)) return false;
  console.log(
    "The application's window has administrator rights, so Windows does not let this program bring it to the front. " +
      'Open it from the taskbar.',
  );
  return true;
}

/**
 * Makes this host the one that runs with the profile and answers later starts. Returns false if another host
 * is already running; that host shows its window. Of several simultaneous starts, only one gets true.
 * @param show called for each later start. Returns false if that start needs its own window, because this one is closing.
 */
export async function claimProfile(profileFolder: string, show: () => boolean): Promise<boolean> {
  mkdirSync(profileFolder, { recursive: true, mode: 0o700 });
  for (;;) {
    const number = findLastNumber(profileFolder) + 1;
    if (await showRunningInstance(profileFolder)) return false;
    const server = createServer((socket) => {
      socket.on('error', () => {}); // the caller has disconnected
      if (show()) socket.end();
      else socket.write(closingNotice); // the connection stays open until this process ends
    }).unref();
    try {
      if (await listen(server, profileFolder, number)) return true;
    } catch (error) {
      console.error('If you start the application again, it cannot find this window:', error);
      return true; // the window can open anyway
    }
    server.close();
  }
}

// A host that was killed leaves its socket behind. Deleting that socket is not safe: another start may just
// have replaced it with its own. So each host takes the next number, which only one host can do, and the
// highest number counts.

async function listen(server: Server, profileFolder: string, number: number): Promise<boolean> {
  const address = callAddress(profileFolder, number);
  if (process.platform === 'win32') {
    return succeedsUnless('EADDRINUSE', () => once(server.listen(address), 'listening'));
  }
  // The socket gets its number only when it is already listening. Otherwise, another start could take it for
  // the socket of a host that was killed.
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
    return []; // before the profile's first start, there is no folder
  }
}

function callAddress(profileFolder: string, number: number): string {
  if (process.platform !== 'win32') return path.join(profileFolder, `host-${number}.sock`);
  return `\\\\.\\pipe\\korvel-talvane-${createHash('sha256').update(profileFolder).digest('hex')}`;
}
