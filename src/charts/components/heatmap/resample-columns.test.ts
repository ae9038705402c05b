/*
 * Checks how recorded columns are fitted to an X interval and how masked cells are blanked. The
 * helper builds columns whose single value equals their X, so an expected list reads as the X
 * values drawn, with -Infinity where nothing is.
 */
import { describe, expect, it } from 'vitest';
import { applyHeatmapMask } from './mask';
import { findGapThreshold, resampleHeatmapColumns, type ResampleInput } from './resample-columns';

/** Columns with one row that contains their X, in pieces of five samples. Each piece begins at one of the given starts. */
function pieces(starts: readonly number[], step = 1): ResampleInput {
  const x = starts.flatMap((start) => [0, 1, 2, 3, 4].map((index) => start + index * step));
  return {
    x,
    columns: x.map((value) => [value]),
    emptyColumn: [-Infinity],
    interval: { start: x[0], end: x.at(-1)! },
    smallestStepX: step,
    gapIndices: starts.map((_, piece) => piece * 5),
    maxColumns: 2000,
  };
}
const shown = (input: ResampleInput) => resampleHeatmapColumns(input).matrix.map(([value]) => value);
const empty = (count: number) => new Array<number>(count).fill(-Infinity);

describe('columns for an interval', () => {
  // The interval widens to whole steps: 1003 to 1988 becomes 1000 to 1990, which gives (990 + 10)
  // / 10 = 100 columns. The third case would need 100,001, so the limit of 2000 stretches the step
  // instead.
  it.each([
    [{ start: 1000, end: 1990 }, 10, { count: 100, xStart: 1000, xStep: 10 }],
    [{ start: 1003, end: 1988 }, 10, { count: 100, xStart: 1000, xStep: 10 }],
    [{ start: 0, end: 1_000_000 }, 10, { count: 2000, xStart: 0, xStep: 1_000_010 / 2000 }],
  ])('%o', (interval, smallestStepX, { count, ...placement }) => {
    const input = { ...pieces([0]), interval, smallestStepX };
    const { matrix, ...grid } = resampleHeatmapColumns(input);
    expect([matrix.length, grid]).toEqual([count, placement]);
  });

  it('shows every sample once, whatever the step', () => {
    // 0.1 and 0.7 have no exact binary form, so without a tolerance a position could fall just
    // below its sample and repeat the one before.
    for (const step of [0.1, 0.7, 3]) {
      const input = pieces([3 * step], step);
      expect(shown(input)).toEqual(input.columns.map(([value]) => value));
    }
  });

  it('leaves columns empty in gaps and beyond the data', () => {
    // A piece ends one step after its last sample: the first covers 2 up to 7, so 7, 8 and 9 stay
    // empty.
    const input = { ...pieces([2, 10]), interval: { start: 0, end: 16 } };
    expect(shown(input)).toEqual([...empty(2), 2, 3, 4, 5, 6, ...empty(3), 10, 11, 12, 13, 14, ...empty(2)]);
  });

  it('joins neighboring pieces if there are many', () => {
    const input = { ...pieces([0, 10, 20, 120]), maxGapsInView: 1 };
    const gapThreshold = findGapThreshold(input.x, input.gapIndices);
    // The starts are 10, 10 and 100 apart, and 1.5 times the median is 15. So the first two pieces
    // stretch to the next start, and the third does not.
    expect(gapThreshold).toBe(15);
    const stretched = (start: number) => [0, 0, 1, 1, 2, 2, 3, 3, 4, 4].map((index) => start + index);
    expect(shown({ ...input, gapThreshold })).toEqual([
      ...stretched(0),
      ...stretched(10),
      ...[20, 21, 22, 23, 24],
      ...empty(95),
      ...[120, 121, 122, 123, 124],
    ]);
  });

  it('throws if a gap is beyond the data', () => {
    const input = pieces([0, 10]);
    // Ten X values remain for seven columns, so X 12 asks for the absent sample 7.
    expect(() => shown({ ...input, columns: input.columns.slice(0, 7) })).toThrow('outside range');
  });
});

describe('mask', () => {
  const values = [Float32Array.of(1, 2), Float32Array.of(3, 4)];

  it('shows the cells whose mask entry is truthy, and reuses its buffer', () => {
    const first = applyHeatmapMask(
      values,
      [
        [1, 0],
        [2, 'yes'],
      ],
      undefined,
      true,
    );
    expect(first.values.map((column) => [...column])).toEqual([
      [1, -Infinity],
      [3, 4],
    ]);
    // This call overwrites the buffer behind the first result, whose contents therefore had to be
    // compared before.
    expect(
      applyHeatmapMask(
        values,
        [[], []].map(() => [0, 0]),
        first.storedMask,
        true,
      ).values,
    ).toBe(first.values);
    expect(applyHeatmapMask(values, [[1, 0]], undefined, false)).toEqual({ values });
  });

  it.each([
    [[], 'no data supplied'],
    [[[1, 1]], 'mask not shape as values'],
    [[[1], [1]], 'mask not shape as values'],
  ])('throws for %o', (mask, message) => {
    expect(() => applyHeatmapMask(values, mask, undefined, true)).toThrow(message);
  });
});
