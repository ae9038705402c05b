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
 * A version that no class is made for is unknown here. To read its attitude in another version's layout, as other
 * readers of files do, could spoil a calibration.
 */
export function calibrationRecordClassFor(id: number, version = 0): CalibrationRecordClass {
  return classes.get(`${id}_${version}`) ?? classes.get(`${id}`) ?? UnknownRecord;
}
