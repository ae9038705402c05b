/*
 * Stores the cells of a heatmap in blocks of a fixed number of columns and works out extents and
 * cell lookups from the start and step options. New columns fill the last block. Beyond the
 * maximum, the oldest ones are hidden by an offset, and their block is released once none of its
 * columns is shown, so nothing has to be copied.
 */
import { markRaw } from 'vue';
import { applyChanges, applyDefaults } from '../options';
import type { HeatmapOptions, HeatmapSeries, SeriesPoint, ValueInterval } from '../types';
import type { ChartSeries, SeriesOwner } from './series';

export type NewHeatmap = Partial<HeatmapOptions> & { rows: number; maxColumns?: number };

/** Number of columns in a block. Columns are stored, painted and removed in blocks. */
export const BLOCK_COLUMNS = 256;

/** Cells column by column; empty ones are NaN. */
export interface HeatmapBlock {
  /**
   * Has room for a full block from the beginning. Cells from column `count` onwards are 0 and not
   * NaN, so readers must stop at `count`.
   */
  readonly values: Float32Array;
  count: number;
}

const defaultOptions: HeatmapOptions = {
  name: '',
  start: { x: 0, y: 0 },
  step: { x: 1, y: 1 },
  palette: { range: { start: 0, end: 1 }, colors: ['#000000', '#ffffff'] },
  keepsPeaks: false,
  isVisible: true,
  hasCursor: true,
};

export class HeatmapSeriesModel implements HeatmapSeries, ChartSeries {
  readonly kind = 'heatmap';
  readonly options: HeatmapOptions;
  readonly rows: number;
  blocks: HeatmapBlock[] = [];
  /** Columns at the start of the first block that are no longer shown. */
  dropped = 0;
  readonly #maxColumns: number;

  constructor(
    private readonly owner: SeriesOwner,
    { rows, maxColumns, ...options }: NewHeatmap,
  ) {
    this.rows = rows;
    this.#maxColumns = maxColumns ?? Infinity;
    this.options = applyDefaults(defaultOptions, options);
    markRaw(this);
  }

  get columnCount(): number {
    const last = this.blocks.at(-1);
    // Blocks before the last are full: 3 blocks with 10 columns in the last and 5 dropped give 2 *
    // 256 + 10 - 5 = 517.
    return last ? (this.blocks.length - 1) * BLOCK_COLUMNS + last.count - this.dropped : 0;
  }

  configure(changes: Partial<HeatmapOptions>): void {
    // A palette alters colors and not values, so it passes false, which leaves the data version
    // alone.
    if (applyChanges(this.options, changes)) this.owner.redraw(!changes.palette);
  }

  setColumns(columns: readonly ArrayLike<number>[]): void {
    this.blocks = [];
    this.dropped = 0;
    // Without a maximum this is slice(-Infinity), which takes all columns.
    this.#append(columns.slice(-this.#maxColumns));
    this.owner.redraw(true);
  }

  appendColumns(columns: readonly ArrayLike<number>[]): void {
    if (columns.length === 0) return;
    this.#append(columns);
    this.#dropOldest();
    this.owner.redraw(true);
  }

  clear(): void {
    if (this.blocks.length > 0) this.setColumns([]);
  }

  extent(direction: 'x' | 'y'): ValueInterval | undefined {
    const count = direction === 'x' ? this.columnCount : this.rows;
    const { start, step } = this.options;
    if (this.columnCount === 0) return undefined;
    const end = start[direction] + count * step[direction];
    // A negative step runs backwards: start 10, step -2 and 3 columns end at 4, which gives 4 to
    // 10.
    return { start: Math.min(start[direction], end), end: Math.max(start[direction], end) };
  }

  nearestPoint({ x, y }: { x: number; y: number }): SeriesPoint | undefined {
    const { start, step } = this.options;
    const column = Math.floor((x - start.x) / step.x);
    const row = Math.floor((y - start.y) / step.y);
    // Written as a negation so that NaN, which fails each comparison, is turned away too.
    if (!(column >= 0 && column < this.columnCount && row >= 0 && row < this.rows)) return undefined;
    // With 254 dropped, visible column 3 is stored column 257: block 1, column 1. For 10 rows, row
    // 4 is then at index 1 * 10 + 4 = 14.
    const stored = column + this.dropped;
    const block = this.blocks[Math.floor(stored / BLOCK_COLUMNS)];
    const intensity = block.values[(stored % BLOCK_COLUMNS) * this.rows + row];
    return { series: this, x, y, intensity };
  }

  dispose(): void {
    this.blocks = [];
    this.owner.remove(this);
  }

  #append(columns: readonly ArrayLike<number>[]): void {
    for (const column of columns) {
      let block = this.blocks.at(-1);
      if (!block || block.count === BLOCK_COLUMNS) {
        block = { values: new Float32Array(BLOCK_COLUMNS * this.rows), count: 0 };
        this.blocks.push(block);
      }
      const from = block.count * this.rows;
      // A column that is too short is filled up with NaN, and surplus values are ignored.
      for (let row = 0; row < this.rows; row++) block.values[from + row] = column[row] ?? NaN;
      block.count++;
    }
  }

  /**
   * With a maximum of 300, adding 270 columns to 300 gives a surplus of 270. One block of 256 goes
   * and 14 columns stay hidden in the next, which leaves 300.
   */
  #dropOldest(): void {
    const surplus = this.columnCount - this.#maxColumns;
    if (surplus <= 0) return;
    this.dropped += surplus;
    const blocks = Math.floor(this.dropped / BLOCK_COLUMNS);
    this.blocks.splice(0, blocks);
    this.dropped -= blocks * BLOCK_COLUMNS;
    const { start, step } = this.options;
    // Moves the start along, so that the remaining columns keep their X positions. The old start
    // object is replaced and not modified, as others may hold it.
    this.options.start = { x: start.x + surplus * step.x, y: start.y };
  }
}
