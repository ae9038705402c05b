import type { RecordClass, RecordClassMap, RecordObject } from '../types';
import { UnknownRecord } from '../unknown-record';
import { allDataTypes } from './all-data-types';

type Constructor = (new (bytes: Uint8Array) => RecordObject) & Pick<RecordClass, 'exportConfig'>;

/**
 * Finds the class for a record's id and version: that of the version first, then any of the id.
 * A class that reads one data length only comes before both, where that length is given.
 */
export function buildRecordClassLookup(dataTypes: RecordClassMap = allDataTypes) {
  const classes = new Map<string, Constructor>();
  const idsWithSizes = new Set<number>();
  const file = (key: string, recordClass: Constructor) => {
    if (!classes.has(key)) classes.set(key, recordClass);
  };
  for (const recordClass of Object.values(dataTypes)) {
    const { version, validDataSize } = recordClass;
    for (const id of recordClass.validIds) {
      if (validDataSize !== undefined) {
        idsWithSizes.add(id);
        file(`${id} of ${validDataSize}`, recordClass);
      } else file(version === undefined ? `${id}` : `${id}_${version}`, recordClass);
    }
  }
  for (const recordClass of Object.values(dataTypes)) {
    for (const id of recordClass.validIds) file(`${id}`, recordClass);
  }
  return (id: number, version = 0, dataSize?: number): Constructor =>
    (idsWithSizes.has(id) ? classes.get(`${id} of ${dataSize}`) : undefined) ??
    classes.get(`${id}_${version}`) ??
    classes.get(`${id}`) ??
    UnknownRecord;
}

const lookup = buildRecordClassLookup();

/** The record object for the bytes of one whole record. */
export function createDataset(id: number, version: number, bytes: Uint8Array): RecordObject {
  const RecordClass = lookup(id, version, bytes.length - bytes[1]);
  return new RecordClass(bytes);
}
