/*
 * Compares whole texts before and after the clean-up, including the empty lines.
 */
import { expect, it } from 'vitest';
import { preprocessReleaseLog } from './preprocess';

// In the second case, the line with a single # goes along with the internal items, since only ##
// or more ends that section. The last section stays because no heading follows it.
it.each([
  [
    'every section of a release may be empty',
    '## Unreleased\n\n### New\n\n### Improved\n\n### Fixed\n\n### Internal\n\n## Version 2\n',
    '## Unreleased\n\n## Version 2\n',
  ],
  [
    'internal items go, what stands around them stays',
    '### New\n\n### Fixed\n\n- a\n\n### Internal\n\n- b\n# c\n\n### Improved\n\n- d\n\n### Internal\n\n## Version 1\n',
    '### Fixed\n\n- a\n\n### Improved\n\n- d\n\n## Version 1\n',
  ],
  [
    'a heading of two words stays',
    '### Known issues\n\n## Version 1\n',
    '### Known issues\n\n## Version 1\n',
  ],
  ['two empty lines are content', '### New\n\n\n## Version 1\n', '### New\n\n\n## Version 1\n'],
  ['nothing ends the last section', '### Internal\n\n- a\n', '### Internal\n\n- a\n'],
])('%s', (_case, text, expected) => expect(preprocessReleaseLog(text)).toBe(expected));
