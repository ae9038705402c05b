import { detailsOf, type About, type Counted, type Field, type RecordBytes } from './field';
import { countedFrom } from './extent';
import { flattenGetters } from './member-group';

/** Equal elements, one after the other. The element's table begins anew for each of them. */
export function list<T, R, C>(
  offset: number,
  count: Counted<C>,
  element: Field<T, R>,
  about?: About,
): Field<T[], R & C & RecordBytes> {
  return {
    read: (record, at) => readMany(element, record, at + offset, countedFrom(count, record, at)),
    end: (record, at) => offset + countedFrom(count, record, at) * countedFrom(element.end, record, at),
    column: { type: element.members ? 'ObjectArray' : 'NumArray', ...detailsOf(about) },
  };
}

/** Rows of equal elements, row after row. */
export function matrix<T, R, C>(
  offset: number,
  [rows, columns]: readonly [Counted<C>, Counted<C>],
  element: Field<T, R>,
  about?: About,
): Field<T[][], R & C & RecordBytes> {
  return {
    read(record, at) {
      const columnCount = countedFrom(columns, record, at);
      const rowBytes = columnCount * countedFrom(element.end, record, at);
      return Array.from({ length: countedFrom(rows, record, at) }, (_, row) =>
        readMany(element, record, at + offset + row * rowBytes, columnCount),
      );
    },
    end: (record, at) =>
      offset +
      countedFrom(rows, record, at) * countedFrom(columns, record, at) * countedFrom(element.end, record, at),
    column: { type: element.members ? 'ObjectMatrix' : 'Matrix', ...detailsOf(about) },
  };
}

function readMany<T, R>(element: Field<T, R>, record: R, at: number, count: number): T[] {
  if (element.readMany) return element.readMany(record, at, count);
  const bytes = countedFrom(element.end, record, at);
  return Array.from(
    { length: count },
    (_, index) => flattenGetters(element.read(record, at + index * bytes)) as T,
  );
}
