import { readFileSync } from 'node:fs';
import os from 'node:os';
import type { OsDescription } from '../bridge-types';

export function describeOs(): OsDescription {
  return {
    platform: os.platform(),
    name: readDistributionName() ?? os.version(),
    release: os.release(),
    architecture: os.arch(),
  };
}

function readDistributionName(): string | undefined {
  try {
    return /^PRETTY_NAME="?([^"\n]+)/m.exec(readFileSync('/etc/os-release', 'utf8'))?.[1];
  } catch {
    return undefined; // not a Linux system
  }
}
