// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { mountInApp } from '../../../../tests/ui/mount';
import DataStats from './DataStats.vue';

// Only a flag that is explicitly false gives a mark. A missing flag counts as valid.
test.each([
  [{ isPackageValid: true, isDataValid: true }, []],
  [{ isPackageValid: true }, []], // records without such flags
  [{ isPackageValid: false }, ['Data package has invalid checksum']],
  [{ isPackageValid: true, isDataValid: false }, ["Dataset's status flags data as invalid"]],
])('%o is marked with %j', (flags, marks) => {
  // Each mark is a button that carries its reason in `aria-description`. The whole list is
  // compared, so an extra mark fails too.
  const row = mountInApp(DataStats, { props: { name: 'IMU', stats: { count: 3, ...flags } } });
  expect(row.findAll('button').map((mark) => mark.attributes('aria-description'))).toEqual(marks);
});
