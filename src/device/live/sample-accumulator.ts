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

/** Kinds whose records tell themselves whether their values are valid. */
const kindsWithValidity = new Set<SampleKind>(
  Object.values(recordKinds).flatMap((kind) => ('isDataValid' in kind ? kind.averagedAs : [])),
);

interface DataCounter {
  /** Samples since the last reset. */
  readonly count: number;
  /** The newest sample's own flags call its values valid; absent for kinds without such flags. */
  readonly isValid?: boolean;
}

export type DataCounters = Readonly<Record<SampleKind, DataCounter>>;

interface SampleBuffer {
  window: DatedRecord[];
  /** Since the last reset. */
  count: number;
  newest?: DatedRecord;
}

/**
 * Collects the records of twelve kinds, each in a window that lasts from one read to the next. What a
 * window amounts to is worked out from it by whoever wants to know.
 */
export class SampleAccumulator {
  readonly #bufferLength: number;
  #buffers = this.defValues();

  /** @param bufferLength samples of a kind that a window keeps one by one; further ones replace the last */
  constructor(bufferLength: number) {
    this.#bufferLength = bufferLength;
  }

  /** Empty buffers of all kinds. */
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

  /** Hands over the windows that hold something, and begins the next ones. */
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
