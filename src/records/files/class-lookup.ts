import type { RecordClassMap, RecordObject } from '../types';
import { UnknownRecord } from '../unknown-record';
import { allDataTypes } from './all-data-types';

type Constructor = new (bytes: Uint8Array) => RecordObject;

/** Finds the class for a record's id and version: that of the version first, then any of the id. */
export function buildRecordClassLookup(dataTypes: RecordClassMap = allDataTypes) {
  const classes = new Map<string, Constructor>();
  const file = (key: string, recordClass: Constructor) => {
    if (!classes.has(key)) classes.set(key, recordClass);
  };
  for (const recordClass of Object.values(dataTypes)) {
    const { version } = recordClass;
    for (const id of recordClass.validIds)
      file(version === undefined ? `${id}` : `${id}_${version}`, recordClass);
  }
  for (const recordClass of Object.values(dataTypes)) {
    for (const id of recordClass.validIds) file(`${id}`, recordClass);
  }
  return (id: number, version = 0): Constructor =>
    classes.get(`${id}_${version}`) ?? classes.get(`${id}`) ?? UnknownRecord;
}

const lookup = buildRecordClassLookup();

/** The record object for the bytes of one whole record. */
export function createDataset(id: number, version: number, bytes: Uint8Array): RecordObject {
  const RecordClass = lookup(id, version);
  return new RecordClass(bytes);
}
