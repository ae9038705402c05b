import { DataRecord, type RecordObject } from '../../records';
import { createLazyMembers } from './lazy-members';
import type { TalvaneRecords } from './talvane-records';

/** A record's members as plain values. */
export type PlainRecord<Name = string> = Name extends keyof TalvaneRecords
  ? ReturnType<TalvaneRecords[Name]['toObject']>
  : Readonly<Record<string, unknown>>;

/** Consecutive records as one list per member, oldest first. */
export type RecordColumns<Name = string> = {
  readonly [Member in keyof PlainRecord<Name>]: readonly PlainRecord<Name>[Member][];
};

const columnMakers = new Map<string, (records: readonly RecordObject[]) => object>();

/** Converts records of one class into columns. The list of a member is created when it is first read. */
export function recordsToColumns(records: readonly RecordObject[]): RecordColumns {
  if (records.length === 0) return {};
  const { className } = records[0];
  let makeColumns = columnMakers.get(className);
  if (!makeColumns) {
    makeColumns = createLazyMembers(Object.keys(records[0].toObject()), (source, name) =>
      source.map((record) => DataRecord.flattenGetters(record[name as keyof RecordObject])),
    );
    columnMakers.set(className, makeColumns);
  }
  return makeColumns(records) as RecordColumns;
}

/**
 * Keeps the newest `bufferLength` records of one class. Record k since the last reset has index k.
 * A record is little more than a reference to the received bytes, which stay in memory; its
 * members are decoded when they are read.
 */
export class RecordRingBuffer {
  readonly className: string;
  readonly bufferLength: number;
  #records: RecordObject[] = [];
  #index = -1;

  constructor(className: string, bufferLength: number) {
    this.className = className;
    this.bufferLength = bufferLength;
  }

  /** The index of the newest record; -1 if there is none. */
  get index(): number {
    return this.#index;
  }

  addData(record: RecordObject): void {
    this.#index++;
    this.#records[this.#index % this.bufferLength] = record;
  }

  readInstantValue(): { lastIndex: number; data: PlainRecord } {
    if (this.#index < 0) throw new Error('Data is empty');
    const newest = this.#records[this.#index % this.bufferLength];
    return { lastIndex: this.#index, data: newest.toObject() as PlainRecord };
  }

  /** Returns the kept records from index `from` up to but not including `to`. */
  readData(asColumns: true, from?: number, to?: number): { lastIndex: number; data: RecordColumns };
  readData(asColumns: false, from?: number, to?: number): { lastIndex: number; data: PlainRecord[] };
  readData(asColumns: boolean, from = 0, to = this.#index + 1) {
    if (this.#index < 0) throw new Error('Data is empty');
    if (from > this.#index) throw new Error('From index larger than current index');
    if (to > this.#index + 1) throw new Error('To index larger than or equal current index');

    const oldest = Math.max(0, this.#index + 1 - this.bufferLength);
    const records: RecordObject[] = [];
    for (let k = Math.max(from, oldest); k < to; k++) records.push(this.#records[k % this.bufferLength]);
    return {
      lastIndex: this.#index,
      data: asColumns ? recordsToColumns(records) : records.map((record) => record.toObject()),
    };
  }

  reset(): void {
    this.#records = [];
    this.#index = -1;
  }
}
