import { expect, it } from 'vitest';
import { removeEmptyUnreleased } from '../scripts/release-log';

const released = '## Version 2\n\n### New\n\n- a\n\n## Version 1\n';

it.each([
  ['omits "Unreleased" if it has only empty sections', '### New\n\n### Fixed\n\n### Internal\n\n', true],
  ['omits "Unreleased" if only developers are concerned', '### New\n\n### Internal\n\n- b\n\n', true],
  ['keeps "Unreleased" if users are concerned', '### New\n\n### Fixed\n\n- b\n\n### Internal\n\n', false],
])('%s', (_case, sections, isOmitted) => {
  const text = `## Unreleased\n\n${sections}${released}`;
  expect(removeEmptyUnreleased(text)).toBe(isOmitted ? released : text);
});
