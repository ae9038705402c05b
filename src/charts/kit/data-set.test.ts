/*
 * Exercises the data set through its methods: appending past the limit, replacing, dropping,
 * clearing, rejecting malformed samples and raising events. Each case builds its own data set and
 * inspects it after the calls, so the cases share no state. Where the order of values matters, the
 * data set is cast to `DrawableData` to reach `isRising`.
 */
import { describe, expect, it, vi } from 'vitest';
import { createDataSet, type DrawableData } from './data-set';

describe('data set', () => {
  it('keeps the newest samples in one array, however often it exceeds its limit', () => {
    const data = createDataSet({ x: Float64Array, y: Float32Array }, { maxSamples: 100 });
    // Batches of 7 do not divide 100, so the limit is crossed inside a batch. The buffer holds 200
    // values here, so the kept samples are moved to its start several times.
    for (let from = 0; from < 1000; from += 7) {
      const x = Array.from({ length: 7 }, (_, index) => from + index);
      data.appendSamples({ x, y: x });
      const held = data.readBack().x;
      expect(held.length).toBe(Math.min(100, from + 7));
      expect([held[0], held.at(-1)]).toEqual([Math.max(0, from + 7 - 100), from + 6]);
    }
    // One batch larger than the limit: its first 150 values are skipped, which leaves 2150 as the
    // oldest.
    data.appendSamples({
      x: Array.from({ length: 250 }, (_, index) => 2000 + index),
      y: new Float32Array(250),
    });
    expect([data.sampleCount, data.readBack().x[0]]).toEqual([100, 2150]);
  });

  it('knows whether a column is ascending, and ignores a step back after its removal', () => {
    const data = createDataSet({ x: Float64Array }, { maxSamples: 4 }) as DrawableData;
    // Equal neighbors count as ascending. The step down to 3 matters until 3 is itself the oldest
    // value, in the window 3, 4, 5, 6.
    const rises = [5, 6, 6, 3, 4, 5, 6, 7].map((value) => {
      data.appendSamples({ x: [value] });
      return data.isRising('x');
    });
    expect(rises).toEqual([true, true, true, false, false, false, true, true]);
    // NaN fails the comparison with its neighbors, so it counts as a step back.
    data.setSamples({ x: [1, NaN, 2] });
    expect(data.isRising('x')).toBe(false);
  });

  it('uses arrays of its own type without copying, and never writes to them', () => {
    const data = createDataSet({ x: Float64Array, y: Float32Array }, { maxSamples: 300 }) as DrawableData;
    const x = Float64Array.from({ length: 400 }, (_, index) => index);
    const given = x.slice();
    data.setSamples({ x, y: x });
    // Only `x` shares the given buffer; `y` has another element type and is converted.
    expect([data.readBack().x.buffer === x.buffer, data.sampleCount]).toEqual([true, 300]);
    data.dropFirst(299);
    // Appending to a borrowed array must first move the remaining 399 to a new buffer.
    data.appendSamples({ x: [-1, 5], y: [0, 0] });
    expect([[...data.readBack().x], data.isRising('x')]).toEqual([[399, -1, 5], false]);
    data.setSamples({ x, y: x });
    // The array stays borrowed after `clear`, so the next append may not write 7 to its start.
    data.clear();
    data.appendSamples({ x: [7], y: [7] });
    expect([...data.readBack().x]).toEqual([7]);
    expect(x).toEqual(given);
  });

  it.each([
    [{ x: [1] }, 'Samples without the column "y"'],
    [{ x: [1], y: [1], z: [1] }, 'The data set has no column "z"'],
    [{ x: [1, 2], y: [1] }, 'The columns of the samples differ in length'],
  ])('rejects %o and stays unchanged', (samples, message) => {
    const data = createDataSet({ x: Float64Array, y: Float64Array });
    data.setSamples({ x: [7], y: [8] });
    const changed = vi.fn();
    data.on('change', changed);
    // The samples are checked before the first column is touched, hence the old values and no
    // event.
    expect(() => data.setSamples(samples)).toThrow(message);
    expect(() => data.appendSamples(samples)).toThrow(message);
    expect([...data.readBack().y]).toEqual([8]);
    expect(changed).not.toHaveBeenCalled();
  });

  it('raises events immediately, and none if nothing has changed', () => {
    const data = createDataSet({ x: Float64Array });
    const events: string[] = [];
    data.on('change', () => events.push(`change ${data.sampleCount}`));
    data.on('clear', () => events.push('clear'));
    // These three calls find nothing to remove or add, so they raise no event.
    data.clear();
    data.appendSamples({ x: [] });
    data.dropFirst(3);
    data.appendSamples({ x: [1, 2, 3] });
    data.dropFirst(2);
    data.clear();
    expect(events).toEqual(['change 3', 'change 1', 'clear']);
  });
});
