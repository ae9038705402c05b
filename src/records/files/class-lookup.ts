import type { RecordClass, RecordClassMap, RecordObject } from '../types';
import { UnknownRecord } from '../unknown-record';
import { allDataTypes } from './all-data-types';

type Constructor = (new (bytes: Uint8Array) => RecordObject) & Pick<RecordClass, 'exportConfig'>;

/**
 * Creates a function that finds the class for a record: the class for this id and data length, if there is one; then
 * the class for this id and version; then any class for this id.
 */
export function buildRecordClassLookup(dataTypes: RecordClassMap = allDataTypes) {
  const classes = new Map<string, Constructor>();
  const idsWithSizes = new Set<number>();
  const addClass = (key: string, recordClass: Constructor) => {
    if (!classes.has(key)) classes.set(key, recordClass);
  };
  for (const recordClass of Object.values(dataTypes)) {
    const { version, validDataSize } = recordClass;
    for (const id of recordClass.validIds) {
      if (validDataSize !== undefined) {
        idsWithSizes.add(id);
        addClass(`${id} of ${validDataSize}`, recordClass);
      } else addClass(version === undefined ? `${id}` : `${id}_${version}`, recordClass);
    }
  }
  for (const recordClass of Object.values(dataTypes)) {
    for (const id of recordClass.validIds) addClass(`${id}`, recordClass);
  }
  return (id: number, version = 0, dataSize?: number): Constructor =>
    (idsWithSizes.has(id) ? classes.get(`${id} of ${dataSize}`) : undefined) ??
    classes.get(`${id}_${version}`) ??
    classes.get(`${id}`) ??
    UnknownRecord;
}

const lookup = buildRecordClassLookup();

/** Creates the record object for the bytes of one complete record. */
export function createDataset(id: number, version: number, bytes: Uint8Array): RecordObject {
  const RecordClass = lookup(id, version, bytes.length - bytes[1]);
  return new RecordClass(bytes);
}
