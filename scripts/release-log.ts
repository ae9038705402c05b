// The release log that ships with the application.
import { readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { Plugin } from 'vite';

/** Removes the section "Unreleased". Developers use it to collect the changes for the next version. */
export const removeUnreleased = (text: string): string => text.replace(/^## Unreleased\n[^]*?\n(?=## )/, '');

export function releaseLog(): Plugin {
  return {
    name: 'release-log',
    apply: 'build',
    writeBundle({ dir }) {
      const file = path.join(dir!, 'RELEASELOG.md');
      writeFileSync(file, removeUnreleased(readFileSync(file, 'utf8')));
    },
  };
}
