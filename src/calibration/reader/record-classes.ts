import { UnknownRecord, type RecordClass, type RecordObject } from '../../records';
import { talvaneDataTypes } from '../../records/talvane';

export type CalibrationRecordClass = { readonly prototype: RecordObject };

const classes = new Map<string, RecordClass>();
for (const recordClass of Object.values<RecordClass>(talvaneDataTypes)) {
  for (const id of recordClass.validIds) {
    const key = recordClass.version === undefined ? `${id}` : `${id}_${recordClass.version}`;
    if (!classes.has(key)) classes.set(key, recordClass);
  }
}

/**
 * Returns `UnknownRecord` if no class reads the version. Other code that reads files uses the layout of another
 * version instead, but with wrong attitude values, the calibration would be wrong.
 */
export function calibrationRecordClassFor(id: number, version = 0): CalibrationRecordClass {
  return classes.get(`${id}_${version}`) ?? classes.get(`${id}`) ?? UnknownRecord;
}
