import { countedFrom, endOf } from './extent';
import { detailsOf, type About, type Counted, type Field, type Read } from './field';
import { flattenGetters } from './member-group';
import { requireBytes, type RecordPlace } from './record-place';

/** Consecutive elements of the same kind. The offsets in the element's table count from the start of each element. */
export function list<T, R, C>(
  offset: number,
  count: Counted<C>,
  element: Field<T, R>,
  about?: About,
): Field<T[], R & C> {
  return {
    read(place, at) {
      const length = countedFrom(count, place, at);
      requireElements(element, place, at + offset, length);
      return readMany(element, place, at + offset, length);
    },
    empty: () => [],
    end: endOfMany(offset, [count], element),
    column: { type: element.members ? 'ObjectArray' : 'NumArray', ...detailsOf(about) },
  };
}

/** Elements of the same kind in rows and columns, stored row by row. */
export function matrix<T, R, C>(
  offset: number,
  [rows, columns]: readonly [Counted<C>, Counted<C>],
  element: Field<T, R>,
  about?: About,
): Field<T[][], R & C> {
  return {
    read(place, at) {
      const start = at + offset;
      const rowCount = countedFrom(rows, place, at);
      const columnCount = countedFrom(columns, place, at);
      requireElements(element, place, start, rowCount * columnCount);
      const rowBytes = columnCount === 0 ? 0 : columnCount * endOf(element, place, start);
      const values: T[][] = [];
      for (let row = 0; row < rowCount; row++) {
        values.push(readMany(element, place, start + row * rowBytes, columnCount));
      }
      return values;
    },
    empty: () => [],
    end: endOfMany(offset, [rows, columns], element),
    column: { type: element.members ? 'ObjectMatrix' : 'Matrix', ...detailsOf(about) },
  };
}

function endOfMany<R, C>(
  offset: number,
  counts: readonly Counted<C>[],
  element: Field<unknown, R>,
): number | Read<number, R & C> {
  const { end } = element;
  if (typeof end === 'number' && counts.every((count) => typeof count === 'number')) {
    return offset + counts.reduce((product, count) => product * count, end);
  }
  return (place, at) => {
    let elements = 1;
    for (const count of counts) elements *= countedFrom(count, place, at);
    return offset + (elements === 0 ? 0 : elements * endOf(element, place, at + offset));
  };
}

/** No record contains as many elements as this. */
const maxElements = 2 ** 20;

/** Counts come from the file: a damaged one must not make the code allocate memory for elements that don't exist. */
function requireElements<R>(
  element: Field<unknown, R>,
  place: RecordPlace<R>,
  at: number,
  count: number,
): void {
  if (count === 0 || (element.mayBeTruncated && count < maxElements)) return;
  requireBytes(place, at, count * endOf(element, place, at));
}

function readMany<T, R>(element: Field<T, R>, place: RecordPlace<R>, at: number, count: number): T[] {
  if (element.readMany) return element.readMany(place, at, count);
  const bytes = count === 0 ? 0 : endOf(element, place, at);
  return Array.from(
    { length: count },
    (_, index) => flattenGetters(element.read(place, at + index * bytes)) as T,
  );
}
