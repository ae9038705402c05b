import { isReusedForRecords } from './cached-getter';
import { calcDataCheckSum, calcHeaderCheckSum } from './headered-record';
import { RecordPlace } from './layout/record-place';

const noBytes = new Uint8Array(0);

/**
 * Reads the records of a class one after the other, without copying them and without an object for each: with millions
 * of records, creating the objects would take most of the time. `moveTo` moves on to the next record, which `record`
 * then shows. Groups that were read from `record` before, such as its `status`, then show the next record too.
 */
export function placeFor<T extends object>(recordClass: { readonly prototype: T }): RecordPlace<T> {
  const record = Object.create(recordClass.prototype) as T;
  const place = new RecordPlace(record, noBytes, 0, 0);
  // Replaces the members that a constructor would set.
  const members = {
    _bytes: () => place.recordBytes,
    _dataStart: () => place.start - place.recordStart,
    _dataEnd: () => place.end - place.recordStart,
    headerCheckSumCalculated: () => calcHeaderCheckSum(place.recordBytes),
    dataCheckSumCalculated: () => calcDataCheckSum(place.recordBytes),
    [isReusedForRecords]: () => true,
  };
  for (const name of Reflect.ownKeys(members) as (keyof typeof members)[]) {
    Object.defineProperty(record, name, { get: members[name] });
  }
  Object.defineProperty(record, '_place', { value: place });
  return place;
}
