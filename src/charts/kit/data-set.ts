import { markRaw } from 'vue';
import { Emitter } from './emitter';
import type { Column, ColumnStorage, DataSchema, DataSet, DataSetEvents } from './types';

type Samples = Readonly<Record<string, ArrayLike<number>>>;

/** Members of a data set that only the kit uses. */
export interface DrawableData extends DataSet {
  /** Counts every change. */
  readonly version: number;
  /** Counts the changes other than samples added at the end. */
  readonly epoch: number;
  /** Whether no value of the column is below the value before it. */
  isRising(key: string): boolean;
}

/**
 * One column in a buffer that is up to twice as long as needed. When the buffer is full, the newest samples are moved to
 * its start. So adding a sample takes constant time on average, although the values are always one plain array.
 */
class StoredColumn {
  #buffer: Column;
  #start = 0;
  #end = 0;
  /** Values from this index up to `#checkedTo` are ascending. */
  #risesFrom = 0;
  #checkedTo = 0;
  /** The buffer belongs to the caller of `setSamples` and must not be written to. */
  #isBorrowed = false;

  constructor(private readonly storage: ColumnStorage) {
    this.#buffer = new storage(0);
  }

  get length(): number {
    return this.#end - this.#start;
  }

  get values(): Column {
    return this.#buffer.subarray(this.#start, this.#end);
  }

  get isRising(): boolean {
    const buffer = this.#buffer;
    let index = Math.max(this.#checkedTo, this.#start);
    let previous = index > this.#start ? buffer[index - 1] : -Infinity;
    for (; index < this.#end; index++) {
      const value = buffer[index];
      if (!(value >= previous)) this.#risesFrom = index;
      previous = value;
    }
    this.#checkedTo = this.#end;
    return this.#risesFrom <= this.#start;
  }

  clear(): void {
    this.#start = this.#end = this.#risesFrom = this.#checkedTo = 0;
  }

  replace(values: ArrayLike<number>, maxLength: number): void {
    this.clear();
    if (!(values instanceof this.storage)) return this.append(values, maxLength);
    this.#buffer = values as Column;
    this.#isBorrowed = true;
    this.#end = values.length;
    this.#start = Math.max(0, values.length - maxLength);
  }

  dropFirst(count: number): void {
    this.#start = Math.min(this.#start + count, this.#end);
  }

  append(values: ArrayLike<number>, maxLength: number): void {
    const skipped = Math.max(0, values.length - maxLength);
    const count = values.length - skipped;
    this.#start += Math.max(0, this.length + count - maxLength);
    const isFull = this.#end + count > this.#buffer.length;
    if (isFull || this.#isBorrowed) this.#makeRoom(this.length + count, maxLength);
    if (skipped === 0) this.#buffer.set(values, this.#end);
    else
      for (let index = 0; index < count; index++) this.#buffer[this.#end + index] = values[skipped + index]!;
    this.#end += count;
  }

  #makeRoom(needed: number, maxLength: number): void {
    const kept = this.values;
    const room = Math.min(Math.max(needed * 2, 256), Math.max(maxLength * 2, needed));
    if (room > this.#buffer.length || this.#isBorrowed) {
      this.#buffer = new this.storage(room);
      this.#buffer.set(kept);
      this.#isBorrowed = false;
    } else {
      this.#buffer.copyWithin(0, this.#start, this.#end);
    }
    this.#risesFrom = Math.max(0, this.#risesFrom - this.#start);
    this.#checkedTo = Math.max(0, this.#checkedTo - this.#start);
    this.#end -= this.#start;
    this.#start = 0;
  }
}

class ColumnarDataSet extends Emitter<DataSetEvents> implements DrawableData {
  version = 0;
  epoch = 0;
  readonly #columns: ReadonlyMap<string, StoredColumn>;

  constructor(
    readonly schema: DataSchema,
    private readonly maxSamples: number,
  ) {
    super();
    this.#columns = new Map(
      Object.entries(schema).map(([key, storage]) => [key, new StoredColumn(storage)] as const),
    );
    markRaw(this);
  }

  get sampleCount(): number {
    for (const column of this.#columns.values()) return column.length;
    return 0;
  }

  setSamples(samples: Samples): void {
    this.#check(samples);
    for (const [key, column] of this.#columns) {
      column.replace(samples[key], this.maxSamples);
    }
    this.version++;
    this.epoch++;
    this.emit('change', undefined);
  }

  appendSamples(samples: Samples): void {
    const added = this.#check(samples);
    if (added === 0) return;
    if (this.sampleCount + added > this.maxSamples) this.epoch++;
    for (const [key, column] of this.#columns) column.append(samples[key], this.maxSamples);
    this.version++;
    this.emit('change', undefined);
  }

  dropFirst(count: number): void {
    if (!(count > 0) || this.sampleCount === 0) return;
    for (const column of this.#columns.values()) column.dropFirst(count);
    this.version++;
    this.epoch++;
    this.emit('change', undefined);
  }

  clear(): void {
    if (this.sampleCount === 0) return;
    for (const column of this.#columns.values()) column.clear();
    this.version++;
    this.epoch++;
    this.emit('clear', undefined);
  }

  readBack(): Record<string, Column> {
    return Object.fromEntries([...this.#columns].map(([key, column]) => [key, column.values]));
  }

  isRising(key: string): boolean {
    return this.#columns.get(key)?.isRising ?? false;
  }

  #check(samples: Samples): number {
    const keys = Object.keys(samples);
    const unknown = keys.find((key) => !this.#columns.has(key));
    if (unknown !== undefined) throw new Error(`The data set has no column "${unknown}"`);
    const missing = [...this.#columns.keys()].find((key) => samples[key] === undefined);
    if (missing !== undefined) throw new Error(`Samples without the column "${missing}"`);
    const length = samples[keys[0]]?.length ?? 0;
    if (keys.some((key) => samples[key].length !== length)) {
      throw new Error('The columns of the samples differ in length');
    }
    return length;
  }
}

/** Without `maxSamples`, the data set grows with every added sample. Live data needs this limit. */
export function createDataSet(schema: DataSchema, options: { maxSamples?: number } = {}): DataSet {
  return new ColumnarDataSet(schema, options.maxSamples ?? Infinity);
}
