import type { PlainRecord, RecordColumns } from '../../src/device';
import { RecordRingBuffer } from '../../src/device/live/record-ring-buffer';
import { recordFromBytes, type TalvaneRecords } from '../../src/device/live/talvane-records';

function bufferOf(className: keyof TalvaneRecords, records: readonly Uint8Array[]): RecordRingBuffer {
  const buffer = new RecordRingBuffer(className, records.length);
  for (const bytes of records) buffer.addData(recordFromBytes(className, bytes));
  return buffer;
}

/** Returns records in the form of a batch for a card. */
export function batchOf<Name extends keyof TalvaneRecords>(className: Name, ...records: Uint8Array[]) {
  return bufferOf(className, records).readData(true).data as RecordColumns<Name>;
}

/** Returns a record in the form of a single record for a card. */
export function newestOf<Name extends keyof TalvaneRecords>(className: Name, record: Uint8Array) {
  return bufferOf(className, [record]).readInstantValue().data as PlainRecord<Name>;
}
