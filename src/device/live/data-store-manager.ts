import { shallowReadonly, shallowRef, type Ref, type ShallowRef } from 'vue';
import { genericError, LogMap } from '../../core';
import type { RecordObject } from '../../records';
import { createChecksumReports } from './checksum-reports';
import { BatchedCounter } from './batched-counter';
import { dataValidityOf } from './record-kinds';
import type { PlainRecord, RecordColumns, RecordRingBuffer } from './record-ring-buffer';
import { StreamPace } from './stream-pace';
import { timeOf } from './talvane-records';

export interface RecordCount {
  /** The number of records of the class since the last reset. */
  readonly count: number;
  /** The header, size and checksums of the newest record are correct. */
  readonly isPackageValid: boolean;
  /** Whether the newest record's flags mark its values as valid. Undefined for classes without such flags. */
  readonly isDataValid?: boolean;
}

export type RecordCounts = ReadonlyMap<string, RecordCount>;

export interface RawSubscription<Name = string> {
  /** The records that arrived between two ticks, as columns. */
  readonly rawRef: Readonly<Ref<RecordColumns<Name> | null>>;
  readonly pastData?: RecordColumns<Name>;
}

interface StoreEntry {
  readonly store: RecordRingBuffer;
  instantSubscribers: number;
  readonly instantRef: ShallowRef<PlainRecord | null>;
  rawSubscribers: number;
  readonly rawRef: ShallowRef<RecordColumns | null>;
  /** The index of the last record that was delivered to subscribers; -1 before the first one. */
  atIndex: number;
  newest?: RecordObject;
  /** During a pause, the records that were kept when it began: in a long pause, newer ones replace them in the buffer. */
  held?: RecordColumns;
}

/** Keeps the records of an instrument, and delivers new records to the screens at a fixed interval. */
export class DataStoreManager {
  readonly #entries: ReadonlyMap<string, StoreEntry>;
  readonly #tickMs: number;
  #timer: ReturnType<typeof setInterval> | undefined;
  /** Only for the log: `LiveData` gets the same records and notifies the user. */
  readonly #reportChecksum = createChecksumReports(() => false);

  /** The entries that have received a record since the last reset, in the order of their first record. */
  readonly #counted = shallowRef<readonly StoreEntry[]>([]);
  #countSubscribers = 0;
  readonly #countRef = shallowRef<RecordCounts>(new Map());

  #newest: RecordObject | undefined;
  /** When the last record arrived, in ms since 1970. */
  #timeAdded = 0;
  /** The same moment as a value of `performance.now()`: setting the computer's clock must not look like silence. */
  #addedAt = 0;
  /** When the playback of a file was resumed, as such a value. The time of the pause doesn't count as silence. */
  #resumedAt = 0;
  #pace = new StreamPace();
  readonly #lastDataAdded = new BatchedCounter(() => this.#timeAdded);
  readonly #lastDataTimestamp = new BatchedCounter(() => (this.#newest && timeOf(this.#newest)) ?? 0);
  readonly #isReceivingData = shallowRef(false);

  /** When the last record arrived, in ms since 1970; 0 before the first one. */
  readonly lastDataAdded = this.#lastDataAdded.ref;
  /** The time in the last undamaged record, in ms since 1970; 0 if it has none. */
  readonly lastDataTimestamp = this.#lastDataTimestamp.ref;
  readonly isReceivingData = shallowReadonly(this.#isReceivingData);

  constructor(stores: readonly RecordRingBuffer[], tickMs: number) {
    this.#tickMs = tickMs;
    this.#entries = new Map(
      stores.map((store) => [
        store.className,
        {
          store,
          instantSubscribers: 0,
          instantRef: shallowRef(null),
          rawSubscribers: 0,
          rawRef: shallowRef(null),
          atIndex: store.index,
        },
      ]),
    );
  }

  addData(record: RecordObject): void {
    const entry = this.#entry(record.className);
    entry.store.addData(record);
    if (record.isValid) this.#newest = record;
    else this.#reportChecksum(record.className, '.');
    if (entry.store.index === 0) this.#counted.value = [...this.#counted.value, entry];
    entry.newest = record;
    this.#timeAdded = Date.now();
    this.#addedAt = performance.now();
  }

  /** Subscribes to the newest record of the class, which is updated at most once each tick. */
  instantSubscribe<Name extends string>(className: Name): Readonly<Ref<PlainRecord<Name> | null>> {
    const entry = this.#entry(className);
    entry.instantSubscribers++;
    return shallowReadonly(entry.instantRef as Ref<PlainRecord<Name> | null>);
  }

  instantUnsubscribe(className: string): true {
    const entry = this.#entry(className);
    entry.instantSubscribers = Math.max(0, entry.instantSubscribers - 1);
    return true;
  }

  /**
   * Subscribes to all records of the class, in batches. `includePast` adds the last delivered record and this many
   * records before it, or with -1 all kept records.
   */
  rawSubscribe<Name extends string>(
    className: Name,
    { includePast }: { includePast?: number } = {},
  ): RawSubscription<Name> {
    const entry = this.#entry(className);
    entry.rawSubscribers++;
    const rawRef = shallowReadonly(entry.rawRef as Ref<RecordColumns<Name> | null>);
    if (includePast === undefined) return { rawRef };
    const from = includePast < 0 ? 0 : Math.max(0, entry.atIndex - includePast);
    return { rawRef, pastData: this.readRaw(className, from, entry.atIndex + 1) };
  }

  rawUnsubscribe(className: string): true {
    const entry = this.#entries.get(className);
    if (!entry) throw new Error('Does not have a store with this name');
    entry.rawSubscribers = Math.max(0, entry.rawSubscribers - 1);
    return true;
  }

  /** Subscribes to the record counts of all classes. Observers run at every tick. */
  counterSubscribe(): Readonly<Ref<RecordCounts>> {
    this.#countSubscribers++;
    return shallowReadonly(this.#countRef);
  }

  counterUnsubscribe(): true {
    this.#countSubscribers = Math.max(0, this.#countSubscribers - 1);
    return true;
  }

  /** Returns the current record counts. Observers only run when a class gets its first record, and at a reset. */
  readRawCounts(): RecordCounts {
    return new Map(this.#counted.value.map((entry) => [entry.store.className, countOf(entry)]));
  }

  readBufferSize(className: string): number {
    return this.#entry(className).store.bufferLength;
  }

  /**
   * Returns the kept records as columns, or undefined until a record of the class has been delivered to a subscriber.
   * A negative `from` counts back from the last delivered record.
   */
  readRaw<Name extends string>(className: Name, from = 0, to?: number): RecordColumns<Name> | undefined {
    const { atIndex, store } = this.#entry(className);
    if (atIndex < 0) return undefined;
    return store.readData(true, from < 0 ? atIndex + from : from, to).data as RecordColumns<Name>;
  }

  /** Returns the kept records for a screen that is opened now. During a pause, they end with the moment of the pause. */
  readPast<Name extends string>(className: Name): RecordColumns<Name> | undefined {
    return (this.#entry(className).held as RecordColumns<Name> | undefined) ?? this.readRaw(className);
  }

  start(): void {
    this.#release();
    this.#timer ??= setInterval(() => this.#tick(), this.#tickMs);
  }

  /** Called at the end of the stream. Records since the last tick stay in the buffers. */
  stop(): void {
    this.#release();
    this.#stopTick();
    this.#isReceivingData.value = false;
  }

  /** Pauses: all screens show this moment, even those that are opened later. */
  hold(): void {
    this.#tick();
    this.#stopTick();
    for (const entry of this.#entries.values()) holdData(entry);
    this.#countRef.value = this.readRawCounts();
  }

  /** Called at the end of a played file. Its data stays visible, even if the last record of a class is much older. */
  end(): void {
    this.hold();
    this.#isReceivingData.value = this.#counted.value.length > 0;
  }

  /** Returns whether the tick is stopped now. Records are still kept and counted. */
  togglePause(): boolean {
    const isRunning = this.#timer !== undefined;
    if (isRunning) {
      this.hold();
    } else {
      if (this.#isReceivingData.value) this.#resumedAt = performance.now();
      this.start();
    }
    return isRunning;
  }

  reset(): void {
    for (const entry of this.#entries.values()) {
      entry.store.reset();
      entry.atIndex = -1;
      entry.instantRef.value = null;
      entry.rawRef.value = null;
    }
    this.#counted.value = [];
    this.#pace = new StreamPace();
  }

  #entry(className: string): StoreEntry {
    const entry = this.#entries.get(className);
    if (!entry) throw new Error(`Does not have a store with this name ${className}`);
    return entry;
  }

  #release(): void {
    for (const entry of this.#entries.values()) entry.held = undefined;
  }

  #stopTick(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  #tick(): void {
    try {
      for (const entry of this.#entries.values()) deliver(entry);
      if (this.#countSubscribers > 0) this.#countRef.value = this.readRawCounts();
    } catch (error) {
      void genericError(error, {
        code: LogMap.UPDATE_DATA_FAILED,
        notifyOptions: { message: 'Failed to update data', color: 'negative' },
      });
    } finally {
      this.#lastDataAdded.notify();
      this.#lastDataTimestamp.notify();
      const hasData = this.#counted.value.length > 0;
      if (hasData) this.#pace.note(this.#addedAt);
      const silence = performance.now() - Math.max(this.#addedAt, this.#resumedAt);
      this.#isReceivingData.value = hasData && silence < this.#pace.maxPauseMs;
    }
  }
}

function countOf({ store, newest }: StoreEntry): RecordCount {
  const isDataValid = newest && dataValidityOf(newest);
  return {
    count: store.index + 1,
    isPackageValid: newest?.isValid ?? false,
    ...(isDataValid !== undefined && { isDataValid }),
  };
}

/** Without subscribers, nothing is marked as delivered: the next subscriber gets all records since then. */
function deliver(entry: StoreEntry): void {
  const last = entry.atIndex;
  const newest = entry.store.index;
  if (newest < 0 || last === newest) return;
  if (entry.instantSubscribers > 0) {
    entry.instantRef.value = entry.store.readInstantValue().data;
    entry.atIndex = newest;
  }
  if (entry.rawSubscribers > 0) {
    entry.rawRef.value = entry.store.readData(true, last + 1).data;
    entry.atIndex = newest;
  }
}

/** Provides the newest record and the kept ones for later subscribers. Current subscribers already have them. */
function holdData(entry: StoreEntry): void {
  const { store } = entry;
  if (store.index < 0) return;
  entry.held = store.readData(true).data;
  if (entry.instantSubscribers === 0) entry.instantRef.value = store.readInstantValue().data;
  if (entry.rawSubscribers === 0) entry.rawRef.value = store.readData(true, store.index).data;
  entry.atIndex = store.index;
}

export function createDataStoreManager(
  stores: readonly RecordRingBuffer[],
  tickMs: number,
): DataStoreManager {
  return new DataStoreManager(stores, tickMs);
}
