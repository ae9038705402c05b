import type { RecordFrame } from '../../records';
import { talvaneDataTypes } from '../../records/talvane';

type DataTypes = typeof talvaneDataTypes;

/** The record types of the instrument by the name of their class. */
export type TalvaneRecords = { readonly [Name in keyof DataTypes]: InstanceType<DataTypes[Name]> };
export type AnyTalvaneRecord = TalvaneRecords[keyof TalvaneRecords];

/** Copies the bytes, unless the caller passes ownership (`isOwned`). */
export function recordFromBytes(
  className: keyof TalvaneRecords,
  bytes: Uint8Array,
  isOwned = false,
): AnyTalvaneRecord {
  return new talvaneDataTypes[className](bytes, isOwned);
}

/** For each class, the length of the last record whose members could all be read. */
const readableLengths = new Map<string, number>();

/**
 * Returns the frame's record, or undefined for a class that this instrument does not have.
 * Throws a `RangeError` if the bytes are shorter than the record's layout: members are decoded
 * much later, on a screen, where this must not fail.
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

/** Returns the time in the record in ms since 1970, if it has one. */
export function timeOf(record: object): number | undefined {
  return 'dateTime' in record ? (record.dateTime as Date).getTime() : undefined;
}
