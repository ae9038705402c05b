// The release log that ships with the application.
import { readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { Plugin } from 'vite';
import { preprocessReleaseLog } from '../src/pages/software/release-log/preprocess.ts';

/** Removes the section "Unreleased" if it says nothing to users. In the source file, developers enter changes there. */
export function removeEmptyUnreleased(text: string): string {
  const isEmpty = preprocessReleaseLog(text).startsWith('## Unreleased\n\n## ');
  return isEmpty ? text.replace(/^[^]*?\n(?=## )/, '') : text;
}

export function releaseLog(): Plugin {
  return {
    name: 'release-log',
    apply: 'build',
    writeBundle({ dir }) {
      const file = path.join(dir!, 'RELEASELOG.md');
      writeFileSync(file, removeEmptyUnreleased(readFileSync(file, 'utf8')));
    },
  };
}
