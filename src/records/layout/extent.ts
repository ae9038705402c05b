import { rowsOf, type Counted, type Fields, type RecordBytes } from './field';

export function countedFrom<R>(count: Counted<R>, record: R, at: number): number {
  return typeof count === 'number' ? count : count(record, at);
}

/** Where the last row of a table ends. */
export function lengthOf(fields: Fields): Counted<never> {
  const ends = rowsOf(fields).map(([, field]) => field.end);
  if (ends.every((end) => typeof end === 'number')) return Math.max(0, ...ends);
  return (record, at) => Math.max(...ends.map((end) => countedFrom(end, record, at)));
}

/** Fails as a read past the end does, so that a member never gives part of its value. */
export function requireBytes({ _dataView: data }: RecordBytes, at: number, length: number): void {
  if (at + length > data.byteLength) {
    throw new RangeError(`The record's data ends at byte ${data.byteLength}, before byte ${at + length}`);
  }
}
