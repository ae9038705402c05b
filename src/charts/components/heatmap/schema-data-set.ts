import { markRaw } from 'vue';
import { Emitter, type Column } from '../../kit';

interface SchemaDataSetEvents {
  clear: void;
  change: void;
  /** Stored values were changed in place. */
  update: void;
}

/** One entry per sample. A typed array can only be replaced as a whole. */
type SchemaColumn = unknown[] | Column;

type Columns = Readonly<Record<string, SchemaColumn>>;

/**
 * The samples of a heatmap: one key contains the X values, every other key a column of cells for each sample. Only one
 * reader can use `readBackNew`, because reading resets the count of new samples. Columns are stored without copying.
 */
export class SchemaDataSet extends Emitter<SchemaDataSetEvents> {
  data: Record<string, SchemaColumn>;
  nSamples = 0;
  /** Number of samples added since the last reading. */
  nNew = 0;
  readonly #maxSamples: number;

  /** Beyond `maxSamples`, each new sample removes the oldest. Live data needs this limit. */
  constructor({
    schema,
    maxSamples = Infinity,
  }: {
    schema: Readonly<Record<string, unknown>>;
    maxSamples?: number;
  }) {
    super();
    this.data = Object.fromEntries(Object.keys(schema).map((key) => [key, []]));
    this.#maxSamples = maxSamples;
    markRaw(this);
  }

  validateCommon(samples: Readonly<Record<string, unknown>>): void {
    const keys = Object.keys(samples);
    if (keys.length === 0) throw new Error('no data supplied');
    if (keys.length !== Object.keys(this.data).length) throw new Error('samples input does not match schema');
    const unknown = keys.find((key) => !Object.hasOwn(this.data, key));
    if (unknown !== undefined) throw new Error(`${unknown} was not defined in schema`);
  }

  validateSamples(samples: Columns): void {
    this.validateCommon(samples);
    const [first, ...others] = Object.values(samples);
    if (others.some(({ length }) => length !== first.length)) {
      throw new Error('supplied samples must have equal lengths');
    }
  }

  clear(): void {
    for (const key of Object.keys(this.data)) this.data[key] = [];
    this.nSamples = this.nNew = 0;
    this.emit('clear', undefined);
  }

  setSamples(samples: Columns): void {
    this.validateSamples(samples);
    Object.assign(this.data, samples);
    this.nSamples = this.nNew = Object.values(samples)[0].length;
    this.emit('change', undefined);
  }

  appendSample(sample: Readonly<Record<string, unknown>>): void {
    this.validateCommon(sample);
    for (const [key, column] of this.#growingColumns()) column.push(sample[key]);
    this.#count(1);
  }

  appendSamples(samples: Columns): void {
    this.validateSamples(samples);
    for (const [key, column] of this.#growingColumns()) {
      for (const entry of Array.from(samples[key])) column.push(entry);
    }
    this.#count(Object.values(samples)[0].length);
  }

  /** Not used yet. */
  getSampleCount(): number {
    return this.nSamples;
  }

  /** Returns copies of the samples that were added since the last reading, or of all samples if none was added. */
  readBackNew(): { data: Record<string, SchemaColumn> } {
    const from = this.nNew === 0 ? 0 : this.nSamples - this.nNew;
    this.nNew = 0;
    return {
      data: Object.fromEntries(Object.entries(this.data).map(([key, column]) => [key, column.slice(from)])),
    };
  }

  readBack(): { data: Record<string, SchemaColumn> } {
    this.nNew = 0;
    return { data: this.data };
  }

  /** Not used yet. */
  dispatchUpdateEvent(): void {
    this.emit('update', undefined);
  }

  #growingColumns(): [string, unknown[]][] {
    return Object.entries(this.data).map(([key, column]) => {
      if (!Array.isArray(column)) {
        throw new Error('not possible to append data when stored data is typed array');
      }
      return [key, column];
    });
  }

  #count(added: number): void {
    const surplus = Math.max(0, this.nSamples + added - this.#maxSamples);
    if (surplus > 0) for (const [, column] of this.#growingColumns()) column.splice(0, surplus);
    this.nSamples += added - surplus;
    this.nNew = Math.min(this.nNew + added, this.nSamples);
    this.emit('change', undefined);
  }
}
