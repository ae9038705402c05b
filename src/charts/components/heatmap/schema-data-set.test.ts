/*
 * Checks the bookkeeping of stored samples: which of them count as new, what a rejected call
 * leaves behind, and when events are raised. Most cases store X values as their own cells, so the
 * arrays read back show directly which samples were kept.
 */
import { describe, expect, it, vi } from 'vitest';
import { SchemaDataSet } from './schema-data-set';

const create = (maxSamples?: number) =>
  new SchemaDataSet({ schema: { x: 'array', values: 'matrix' }, maxSamples });
const sample = (x: number) => ({ x, values: [x] });

describe('schema data set', () => {
  it('returns the new samples, or all samples if there are no new ones', () => {
    const data = create();
    expect(data.readBackNew().data).toEqual({ x: [], values: [] });
    data.appendSample(sample(1));
    data.readBack();
    data.appendSample(sample(2));
    data.appendSamples({ x: [3, 4], values: [[3], [4]] });
    // The earlier `readBack` reset the count, so 2, 3 and 4 are new and reading starts at index 4
    // - 3 = 1. That reading resets it again, and the next one returns everything.
    expect([data.nSamples, data.nNew]).toEqual([4, 3]);
    expect(data.readBackNew().data).toEqual({ x: [2, 3, 4], values: [[2], [3], [4]] });
    expect(data.readBackNew().data.x).toEqual([1, 2, 3, 4]);
  });

  it.each([
    [(data: SchemaDataSet) => data.appendSample({}), 'no data supplied'],
    [(data: SchemaDataSet) => data.appendSample({ x: 1 }), 'samples input does not match schema'],
    [(data: SchemaDataSet) => data.appendSample({ x: 1, y: 1 }), 'y was not defined in schema'],
    [
      (data: SchemaDataSet) => data.setSamples({ x: [1], values: [] }),
      'supplied samples must have equal lengths',
    ],
  ])('rejects wrong samples and stays unchanged (%#)', (add, message) => {
    const data = create();
    data.appendSample(sample(1));
    expect(() => add(data)).toThrow(message);
    expect(data.readBack().data).toEqual({ x: [1], values: [[1]] });
  });

  it('appends nothing to any column if one of them is a typed array', () => {
    const data = create();
    data.setSamples({ x: [1], values: new Float32Array(1) });
    // The plain X column comes first in the schema. It stays unchanged because all columns are
    // checked before the first push.
    expect(() => data.appendSample(sample(2))).toThrow('stored data is typed array');
    expect(data.data.x).toEqual([1]);
  });

  it('removes the oldest samples beyond its limit', () => {
    const data = create(3);
    for (const x of [1, 2, 3]) data.appendSample(sample(x));
    data.readBack();
    // 3 stored + 2 added - limit 3 = 2 surplus samples, so 1 and 2 are removed and both added ones
    // still count as new.
    data.appendSamples({ x: [4, 5], values: [[4], [5]] });
    expect(data.readBackNew().data.x).toEqual([4, 5]);
    expect(data.readBack().data.x).toEqual([3, 4, 5]);
    // Four samples are added but three fit, so the count of new ones is capped at 3. Otherwise the
    // reading would start at a negative index.
    data.appendSamples({ x: [6, 7, 8, 9], values: [[6], [7], [8], [9]] });
    expect([data.nNew, data.data.x]).toEqual([3, [7, 8, 9]]);
  });

  it('raises only the clear event when it is cleared', () => {
    const data = create();
    const events: string[] = [];
    for (const name of ['clear', 'change', 'update'] as const) data.on(name, () => events.push(name));
    // Records the count that a listener sees during the event, which must already include the new
    // sample.
    const stored = vi.fn(() => data.nSamples);
    data.on('change', stored);
    data.appendSample(sample(1));
    expect(stored).toHaveReturnedWith(1);
    data.clear();
    data.dispatchUpdateEvent();
    expect(events).toEqual(['change', 'clear', 'update']);
    expect(data.nSamples).toBe(0);
  });
});
