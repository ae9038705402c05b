import type { AggregateMode } from './aggregate';
import { dataValidityOf, recordKinds } from './record-kinds';
import { sampleFields, type SampleKind } from './sample-fields';
import { averageOf, seriesOf, type Average, type Series } from './sample-window';
import type { AnyTalvaneRecord } from './talvane-records';

type Fields = typeof sampleFields;

export type AverageOf<Kind extends SampleKind> = Average<Fields[Kind]>;
type SeriesOf<Kind extends SampleKind> = Series<Fields[Kind]>;

export type DatedRecord = Extract<AnyTalvaneRecord, { readonly dateTime: Date }>;

/** The records of one window, oldest first. */
export type SampleWindow = readonly DatedRecord[];

const kinds = Object.keys(sampleFields) as SampleKind[];

function forEachKind<Value>(make: (kind: SampleKind) => Value): Record<SampleKind, Value> {
  return Object.fromEntries(kinds.map((kind) => [kind, make(kind)])) as Record<SampleKind, Value>;
}

/** Kinds whose records have flags that mark their values as valid. */
const kindsWithValidity = new Set<SampleKind>(
  Object.values(recordKinds).flatMap((kind) => ('isDataValid' in kind ? kind.averagedAs : [])),
);

interface DataCounter {
  /** The number of samples since the last reset. */
  readonly count: number;
  /** Whether the newest sample's flags mark its values as valid. Undefined for kinds without such flags. */
  readonly isValid?: boolean;
}

export type DataCounters = Readonly<Record<SampleKind, DataCounter>>;

interface SampleBuffer {
  window: DatedRecord[];
  /** The number of samples since the last reset. */
  count: number;
  newest?: DatedRecord;
}

/**
 * Collects the records of twelve kinds. Each kind has a window that lasts from one read to the next. Averages of a
 * window are only calculated when they are read.
 */
export class SampleAccumulator {
  readonly #bufferLength: number;
  #buffers = this.defValues();

  /** @param bufferLength maximum number of samples of a kind in a window; each further sample replaces the last one */
  constructor(bufferLength: number) {
    this.#bufferLength = bufferLength;
  }

  /** Returns empty buffers for all kinds. */
  defValues(): Record<SampleKind, SampleBuffer> {
    return forEachKind(() => ({ window: [], count: 0 }));
  }

  reset(): void {
    this.#buffers = this.defValues();
  }

  add(kind: SampleKind, record: DatedRecord): void {
    const buffer = this.#buffers[kind];
    buffer.window[Math.min(buffer.window.length, this.#bufferLength - 1)] = record;
    buffer.count++;
    buffer.newest = record;
  }

  /** Returns the windows that contain samples, and starts new windows. */
  readData(): [SampleKind, SampleWindow][] {
    return kinds
      .filter((kind) => this.#buffers[kind].window.length > 0)
      .map((kind) => {
        const { window } = this.#buffers[kind];
        this.#buffers[kind].window = [];
        return [kind, window];
      });
  }

  getDataCounters(): DataCounters {
    return forEachKind((kind) => {
      const { count, newest } = this.#buffers[kind];
      if (!kindsWithValidity.has(kind)) return { count };
      return { count, isValid: newest !== undefined && dataValidityOf(newest) === true };
    });
  }
}

export function averageOfWindow<Kind extends SampleKind>(
  kind: Kind,
  window: SampleWindow,
  mode: AggregateMode = 'average',
): AverageOf<Kind> {
  return averageOf(sampleFields[kind], window, mode) as AverageOf<Kind>;
}

export function seriesOfWindow<Kind extends SampleKind>(kind: Kind, window: SampleWindow): SeriesOf<Kind> {
  return seriesOf(sampleFields[kind], window) as SeriesOf<Kind>;
}
