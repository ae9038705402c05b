import type { RecordFrame } from '../../records';
import { talvaneDataTypes } from '../../records/talvane';

type DataTypes = typeof talvaneDataTypes;

/** The instrument's records by the name of their class. */
export type TalvaneRecords = { readonly [Name in keyof DataTypes]: InstanceType<DataTypes[Name]> };
export type AnyTalvaneRecord = TalvaneRecords[keyof TalvaneRecords];

/** Bytes that the caller gives away (`isOwned`) are not copied. */
export function recordFromBytes(
  className: keyof TalvaneRecords,
  bytes: Uint8Array,
  isOwned = false,
): AnyTalvaneRecord {
  return new talvaneDataTypes[className](bytes, isOwned);
}

/** Length of the last record of each class whose members could all be read. */
const readableLengths = new Map<string, number>();

/**
 * The frame's record; nothing for a class that this instrument does not have.
 * Fails with a range error when the bytes end before the record's layout does: members are decoded
 * long after, on a screen, and must not fail there.
 */
export function recordOfFrame({ className, data }: RecordFrame): AnyTalvaneRecord | undefined {
  if (!Object.hasOwn(talvaneDataTypes, className)) return undefined;
  const record = recordFromBytes(className as keyof TalvaneRecords, data, true);
  if (readableLengths.get(className) !== data.length || !record.checkSumOk) {
    record.toObject();
    readableLengths.set(className, data.length);
  }
  return record;
}

/** The record's own time in ms since 1970, if it has one. */
export function timeOf(record: object): number | undefined {
  return 'dateTime' in record ? (record.dateTime as Date).getTime() : undefined;
}
