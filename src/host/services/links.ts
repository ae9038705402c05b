import { spawn } from 'node:child_process';
import { isOutsideAddress } from '../addresses';

const openers: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

/** Opens a web or mail address in the given program or, without one, in the system's default program. */
export function openAddress(address: string, opener = openers[process.platform] ?? ['xdg-open']): void {
  if (!isOutsideAddress(address)) return;
  const [program, ...options] = opener;
  const child = spawn(program, [...options, new URL(address).href], { stdio: 'ignore', detached: true });
  child.on('error', (error) => console.error(`Could not open ${address}: ${error.message}`));
  child.unref();
}
