import { isMoving } from './cached-getter';
import { calcDataCheckSum, calcHeaderCheckSum } from './headered-record';
import { RecordPlace } from './layout/record-place';

const nothing = new Uint8Array(0);

/**
 * Reads a class's records where they lie, one after the other: for those who read millions of them, to whom an
 * object for each would cost more than all else. `moveTo` goes to the next record, and `record` then shows it.
 * So do the groups that `record` gave before, such as its `status`.
 */
export function placeFor<T extends object>(recordClass: { readonly prototype: T }): RecordPlace<T> {
  const record = Object.create(recordClass.prototype) as T;
  const place = new RecordPlace(record, nothing, 0, 0, 0);
  // In place of what a constructor would store.
  const parts = {
    _bytes: () => place.recordBytes,
    _dataStart: () => place.start - place.recordStart,
    _dataEnd: () => place.end - place.recordStart,
    headerCheckSumCalculated: () => calcHeaderCheckSum(place.recordBytes),
    dataCheckSumCalculated: () => calcDataCheckSum(place.recordBytes),
    [isMoving]: () => true,
  };
  for (const name of Reflect.ownKeys(parts) as (keyof typeof parts)[]) {
    Object.defineProperty(record, name, { get: parts[name] });
  }
  Object.defineProperty(record, '_place', { value: place });
  return place;
}
