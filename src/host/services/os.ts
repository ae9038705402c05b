import { readFileSync } from 'node:fs';
import os from 'node:os';
import type { OsDescription } from '../bridge-types';

export function describeOs(): OsDescription {
  return {
    platform: os.platform(),
    name: findSystemName(),
    release: os.release(),
    architecture: os.arch(),
  };
}

/** Name of the system as its users know it. On Linux and macOS, the kernel's own name says little. */
function findSystemName(): string {
  const distribution = readMatch('/etc/os-release', /^PRETTY_NAME="?([^"\n]+)/m);
  const macVersion = readMatch(
    '/System/Library/CoreServices/SystemVersion.plist',
    /<key>ProductVersion<\/key>\s*<string>([^<]+)/,
  );
  return distribution ?? (macVersion ? `macOS ${macVersion}` : os.version());
}

function readMatch(file: string, pattern: RegExp): string | undefined {
  try {
    return pattern.exec(readFileSync(file, 'utf8'))?.[1];
  } catch {
    return undefined; // this system has no such file
  }
}
