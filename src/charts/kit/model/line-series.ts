/*
 * Holds one line of a chart: its options, the data set it reads and the mapping that names the
 * columns to plot. The constructor subscribes to the data set, so a change or a clear asks the
 * owner for a redraw with new data until `dispose` ends the subscriptions. Extents and nearest
 * samples are computed on the stored columns, and `offsetX` is added to X only in the results.
 * Queries use the order of a rising column where there is one and scan the samples otherwise.
 */
import { bisectLeft, bisectRight } from 'd3-array';
import { markRaw } from 'vue';
import type { DrawableData } from '../data-set';
import { createDataSet } from '../data-set';
import { applyChanges, applyDefaults } from '../options';
import type { Scale } from '../scale';
import type {
  Column,
  DataSet,
  LineMapping,
  LineSeries,
  LineSeriesOptions,
  SeriesPoint,
  ValueInterval,
} from '../types';
import type { ChartSeries, SeriesOwner } from './series';

export type NewLineSeries = Partial<LineSeriesOptions> & { data?: DataSet; mapping?: LineMapping };

/** Maximum distance in pixels between a cursor and the nearest sample next to a gap. */
const MAX_GAP_PIXELS = 8;

export class LineSeriesModel implements LineSeries, ChartSeries {
  readonly kind = 'line';
  readonly options: LineSeriesOptions;
  readonly data: DrawableData;
  readonly mapping: LineMapping;
  readonly #stops: (() => void)[];
  /**
   * Extents without `offsetX`, valid only for the data version stored beside them. A direction
   * without finite values stays undefined and is computed again on each request.
   */
  #extents: { version: number; x?: ValueInterval; y?: ValueInterval } = { version: -1 };

  constructor(
    private readonly owner: SeriesOwner,
    defaultColor: string,
    { data, mapping, ...options }: NewLineSeries,
  ) {
    this.options = applyDefaults(defaultLineOptions(defaultColor), options);
    // Without a data set the line gets an empty one of its own, whose columns match the default
    // mapping. A data set given without a mapping must therefore have columns named `x` and `y`.
    this.data = (data ?? createDataSet({ x: Float64Array, y: Float64Array })) as DrawableData;
    this.mapping = mapping ?? { x: 'x', y: 'y' };
    // Checked before the subscriptions below, so a constructor that throws leaves no listeners on
    // the data set.
    const missing = [this.mapping.x, this.mapping.y, this.mapping.color, this.mapping.size].find(
      (key) => key !== undefined && !(key in this.data.schema),
    );
    if (missing !== undefined) throw new Error(`The data set has no column "${missing}"`);
    const redraw = () => this.owner.redraw(true);
    this.#stops = [this.data.on('change', redraw), this.data.on('clear', redraw)];
    // A Vue proxy around this object would break access to private fields such as `#stops`.
    markRaw(this);
  }

  configure(changes: Partial<LineSeriesOptions>): void {
    // Read first, because `applyChanges` overwrites the options in place.
    const { isVisible, offsetX, countsForFit } = this.options;
    if (!applyChanges(this.options, changes)) return;
    const now = this.options;
    // Only these three options can alter the extent used for fitting. A new stroke, for example,
    // redraws with `false`.
    this.owner.redraw(
      now.isVisible !== isVisible || now.offsetX !== offsetX || now.countsForFit !== countsForFit,
    );
  }

  /** The mapped columns, as they are now. */
  get columns(): { x: Column; y: Column; color?: Column; size?: Column } {
    const all = this.data.readBack();
    const { x, y, color, size } = this.mapping;
    return { x: all[x], y: all[y], color: color && all[color], size: size && all[size] } as never;
  }

  get isRising(): boolean {
    return this.data.isRising(this.mapping.x);
  }

  /** The axis along which the samples are in ascending order: Y for a profile, none for a track. */
  get runsAlong(): 'x' | 'y' | undefined {
    // X wins if both columns are rising.
    if (this.isRising) return 'x';
    return this.data.isRising(this.mapping.y) ? 'y' : undefined;
  }

  /**
   * Honors `within` only for Y and only if X is rising, since the samples inside are found by
   * binary search. In other cases the result covers all samples.
   */
  extent(direction: 'x' | 'y', within?: ValueInterval): ValueInterval | undefined {
    if (!this.options.countsForFit || this.data.sampleCount === 0) return undefined;
    const extent =
      direction === 'y' && within && this.isRising ? this.#extentWithin(within) : this.#extentOf(direction);
    if (!extent || direction === 'y') return extent;
    const { offsetX } = this.options;
    return { start: extent.start + offsetX, end: extent.end + offsetX };
  }

  nearestPoint(position: { x: number; y: number }): SeriesPoint | undefined {
    const { x: xs, y: ys } = this.columns;
    const { offsetX } = this.options;
    const { x: scaleX, y: scaleY } = this.owner.scales;
    const along = this.runsAlong;
    // The position is in axis values with the offset included, so `offsetX` is taken off before
    // the search and put back in the result. For a profile the columns swap roles: the search runs
    // along Y and skips samples whose X is not finite.
    const index =
      along === 'x'
        ? nearestAlong(xs, ys, position.x - offsetX, scaleX)
        : along === 'y'
          ? nearestAlong(ys, xs, position.y, scaleY)
          : this.#nearestOnScreen(xs, ys, position);
    if (index === undefined) return undefined;
    return { series: this, x: xs[index] + offsetX, y: ys[index] };
  }

  dispose(): void {
    for (const stop of this.#stops) stop();
    this.owner.remove(this);
  }

  #extentOf(direction: 'x' | 'y'): ValueInterval | undefined {
    // Replacing the whole object drops both directions at once, so X and Y never come from
    // different versions.
    if (this.#extents.version !== this.data.version) this.#extents = { version: this.data.version };
    const values = this.columns[direction];
    this.#extents[direction] ??= this.data.isRising(this.mapping[direction])
      ? risingExtent(values)
      : finiteExtent(values, 0, values.length);
    return this.#extents[direction];
  }

  #extentWithin({ start, end }: ValueInterval): ValueInterval | undefined {
    const { x, y } = this.columns;
    const { offsetX } = this.options;
    // The interval may run backwards, hence the minimum and maximum. Samples exactly on either end
    // count: for X values 1, 2, 2, 3 and the interval 2 to 2, the bisections give 1 and 3, which
    // covers both middle samples.
    const low = Math.min(start, end) - offsetX;
    const high = Math.max(start, end) - offsetX;
    return finiteExtent(y, bisectLeft(x, low), bisectRight(x, high));
  }

  /**
   * Compares squared distances in pixels, so that both axes weigh as they look on the screen. A
   * NaN or infinite coordinate never compares as shorter and is skipped. On a tie the earlier
   * sample wins.
   */
  #nearestOnScreen(xs: Column, ys: Column, position: { x: number; y: number }): number | undefined {
    const { x: scaleX, y: scaleY } = this.owner.scales;
    const wantedX = position.x - this.options.offsetX;
    const [perX, perY] = [pixelsPerUnit(scaleX), pixelsPerUnit(scaleY)];
    let nearest: number | undefined;
    let shortest = Infinity;
    for (let index = 0; index < xs.length; index++) {
      const distance = ((xs[index] - wantedX) * perX) ** 2 + ((ys[index] - position.y) * perY) ** 2;
      if (distance < shortest) {
        shortest = distance;
        nearest = index;
      }
    }
    return nearest;
  }
}

function pixelsPerUnit({ interval, from, to }: Scale): number {
  // The sign depends on the direction of the axis but vanishes when the caller squares it. An
  // interval of zero length gives 0, so that axis adds nothing to the distance.
  return interval.end === interval.start ? 0 : (to - from) / (interval.end - interval.start);
}

/** Returns the index of the finite value whose position is nearest to the wanted one. Positions are ascending. */
function nearestAlong(positions: Column, values: Column, wanted: number, scale: Scale): number | undefined {
  const after = bisectLeft(positions, wanted);
  // The comparison is negated so that it also holds past the last sample, where `positions[after]`
  // is undefined. On a tie the earlier sample wins: 1.5 between 1 and 2 picks 1.
  const isBeforeNearer = after > 0 && !(positions[after] - wanted < wanted - positions[after - 1]);
  const nearest = isBeforeNearer ? after - 1 : after;
  if (Number.isFinite(values[nearest])) return nearest;

  // Axis units per pixel. With 0 to 100 over 500 pixels this is 0.2, so the reach of 8 pixels is
  // 1.6 units. The minimum of 1 avoids a division by zero when the plot has no size.
  const perPixel =
    Math.abs(scale.interval.end - scale.interval.start) / Math.max(1, Math.abs(scale.to - scale.from));
  const isInReach = (index: number) =>
    index >= 0 &&
    index < positions.length &&
    Math.abs(positions[index] - wanted) <= MAX_GAP_PIXELS * perPixel;
  // Steps outward from a gap by sample count, trying the earlier neighbor first. Positions ascend,
  // so once both neighbors are out of reach, all further ones are too and the loop can end.
  for (let distance = 1; ; distance++) {
    const candidates = [nearest - distance, nearest + distance].filter(isInReach);
    if (candidates.length === 0) return undefined;
    const found = candidates.find((index) => Number.isFinite(values[index]));
    if (found !== undefined) return found;
  }
}

function defaultLineOptions(color: string): LineSeriesOptions {
  return {
    name: '',
    stroke: { color, width: 1.5 },
    pointColor: null,
    pointSize: 5,
    pointDisplay: 'always',
    areaColor: null,
    curve: 'linear',
    isAngle: false,
    isVisible: true,
    hasCursor: true,
    highlightsOnHover: false,
    countsForFit: true,
    offsetX: 0,
  };
}

/** Returns the extent of ascending values. Only the values at the ends can be infinite. */
function risingExtent(values: Column): ValueInterval | undefined {
  // Skips infinite ends: -Infinity, 1, 4, Infinity gives 1 to 4. If nothing is left, or the column
  // is empty, `first` passes `last` and the result is undefined.
  let [first, last] = [0, values.length - 1];
  while (values[first] === -Infinity) first++;
  while (values[last] === Infinity) last--;
  return first <= last ? { start: values[first], end: values[last] } : undefined;
}

/**
 * Covers the indexes from `from` up to but not including `to`. NaN fails both comparisons, and
 * neither infinity can become a bound. Without a finite value `start` stays above `end`, which
 * gives undefined.
 */
function finiteExtent(values: Column, from: number, to: number): ValueInterval | undefined {
  let start = Infinity;
  let end = -Infinity;
  for (let index = from; index < to; index++) {
    const value = values[index];
    if (value < start && value !== -Infinity) start = value;
    if (value > end && value !== Infinity) end = value;
  }
  return start <= end ? { start, end } : undefined;
}
