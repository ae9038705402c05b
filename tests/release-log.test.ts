/*
 * Checks that `removeUnreleased` cuts the section "Unreleased", whether it has changes or not, and
 * keeps the text from the newest version on. The last test does so with the real release log.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { removeUnreleased } from '../scripts/release-log';

const released = '## Version 2\n\n### New\n\n- a\n\n## Version 1\n';

it.each([
  ['that is empty', '### New\n\n### Improved\n\n### Fixed\n\n### Internal\n\n'],
  ['with changes', '### New\n\n### Fixed\n\n- b\n\n### Internal\n\n- c\n\n'],
])('omits a section "Unreleased" %s from the release log that ships', (_case, sections) => {
  expect(removeUnreleased(`## Unreleased\n\n${sections}${released}`)).toBe(released);
  // Without such a section, the text stays the same.
  expect(removeUnreleased(released)).toBe(released);
});

it('ships the release log from its newest version on', () => {
  expect(removeUnreleased(readFileSync('public/RELEASELOG.md', 'utf8'))).toMatch(/^## Version /);
});
