/*
 * Checks on a small class how `cachedGetter` replaces a getter, and that it refuses a member
 * without one.
 */
import { expect, it } from 'vitest';
import { cachedGetter } from '.';

it('keeps a value, but not undefined or a failure', () => {
  const values: unknown[] = [undefined, new Error('not yet'), 0, 1];
  class Sample {
    get next(): unknown {
      const value = values.shift();
      if (value instanceof Error) throw value;
      return value;
    }
  }
  cachedGetter(Sample, 'next');
  const sample = new Sample();
  expect(sample.next).toBeUndefined();
  expect(() => sample.next).toThrow('not yet');
  // 0 is kept although it is falsy, so the second read leaves the 1 for the next object.
  expect([sample.next, sample.next]).toEqual([0, 0]);
  expect(new Sample().next).toBe(1);
});

it('needs a getter', () => {
  class Sample {
    method() {}
  }
  expect(() => cachedGetter(Sample, 'method')).toThrow('Property method does not have a getter.');
});
