import { isPrintableByte } from '../../basics';
import { DataRecord, StringData } from '../../records';

/** A configuration record with an empty text, for files without a configuration. */
export const emptyConfigurationRecord: Uint8Array<ArrayBuffer> = Uint8Array.of(
  ...[0xa5, 0x0a, 0xa0, 0x16, 0x02, 0x00, 0x9c, 0xd5, 0x6f, 0xac, 0x10, 0x20],
);

/** Some instruments write an additional byte before the text. */
export function hasLeadingByte({ rawData }: StringData): boolean {
  const [first] = rawData;
  return first !== undefined && !isPrintableByte(first);
}

/** Returns the bytes of the record with a new text. */
export function rebuildStringDataRecord(record: StringData, text: string): Uint8Array<ArrayBuffer> {
  const { rawHeader } = record;
  if (rawHeader[1] !== 10) throw new Error('Expected String Data Header size to be 10');
  const encoded = new TextEncoder().encode(text);
  const leading = hasLeadingByte(record) ? record.rawData.subarray(0, 1) : encoded.subarray(0, 0);
  const dataSize = leading.length + encoded.length;
  const bytes = new Uint8Array(10 + dataSize);
  bytes.set(rawHeader);
  bytes.set(leading, 10);
  bytes.set(encoded, 10 + leading.length);

  const view = new DataView(bytes.buffer);
  view.setUint16(4, dataSize, true);
  view.setUint16(6, DataRecord.calcCheckSum(bytes, 10, bytes.length), true);
  view.setUint16(8, DataRecord.calcCheckSum(bytes, 0, 8), true);
  if (!new StringData(bytes).isValid) throw new Error('Invalid data'); // a text too long for the size field
  return bytes;
}
