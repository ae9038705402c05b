import { rowsOf, type Counted, type Field, type Fields, type Read } from './field';
import type { RecordPlace } from './record-place';

export function countedFrom<R>(count: Counted<R>, place: RecordPlace<R>, at: number): number {
  if (typeof count === 'number') return count;
  return typeof count === 'function' ? count(place.record) : count.read(place, at);
}

/** Where a field ends in the table that begins at `at`. */
export function endOf<R>({ end }: Pick<Field<unknown, R>, 'end'>, place: RecordPlace<R>, at: number): number {
  return typeof end === 'number' ? end : end(place, at);
}

/** Where the last row of a table ends. */
export function lengthOf(fields: Fields): number | Read<number, never> {
  const rows = rowsOf(fields).map(([, field]) => field);
  const ends = rows.map(({ end }) => end);
  if (ends.every((end) => typeof end === 'number')) return Math.max(0, ...ends);
  return (place, at) => Math.max(...rows.map((row) => endOf(row, place, at)));
}
