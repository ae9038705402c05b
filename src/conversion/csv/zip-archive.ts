import { crc32 } from '../../protocol';
import { LittleEndianWriter } from '../little-endian-writer';
import type { OutputStream } from '../messages';

/** From this value on, a size or position is stored in an additional 64-bit field. */
const wide = 0xffffffff;
const wideFieldId = 1;
const utf8Names = 0x800;
const encoder = new TextEncoder();

/** A file in the archive, stored without compression. */
export class ZipEntry {
  /** A table can be too long for a single string. Besides, the browser can move blobs from memory to the disk. */
  readonly parts: Blob[] = [];
  size = 0;
  checksum = 0;

  constructor(public name = '') {}

  /** Copies the bytes. */
  add(bytes: Uint8Array<ArrayBuffer>): void {
    this.parts.push(new Blob([bytes]));
    this.size += bytes.length;
    this.checksum = crc32(bytes, this.checksum);
  }
}

export async function writeArchive(
  output: Pick<OutputStream, 'write'>,
  entries: readonly ZipEntry[],
): Promise<void> {
  let written = 0;
  const write = async (part: Uint8Array<ArrayBuffer> | Blob) => {
    await output.write(part);
    written += part instanceof Blob ? part.size : part.length;
  };
  const time = dosTime(new Date());
  const directory: Uint8Array<ArrayBuffer>[] = [];
  for (const entry of entries) {
    directory.push(headerOf(entry, time, written));
    await write(headerOf(entry, time));
    for (const part of entry.parts) await write(part);
  }
  const start = written;
  for (const header of directory) await write(header);
  await write(directoryEnd(entries.length, start, written - start));
}

/**
 * Returns the header of an entry. If `start`, the position of the entry, is given, returns its header in the directory
 * at the end of the archive instead.
 */
function headerOf(
  { name, size, checksum }: ZipEntry,
  time: readonly [number, number],
  start?: number,
): Uint8Array<ArrayBuffer> {
  const isInDirectory = start !== undefined;
  const sizes = size >= wide ? [size, size] : [];
  const wideFields = [...sizes, ...(isInDirectory && start >= wide ? [start] : [])];
  const nameBytes = encoder.encode(name);
  const bytes = new LittleEndianWriter()
    .u32(isInDirectory ? 0x02014b50 : 0x04034b50)
    .u16(...(isInDirectory ? [45] : []), 45, utf8Names, 0, ...time)
    .u32(checksum, Math.min(size, wide), Math.min(size, wide))
    .u16(nameBytes.length, wideFields.length > 0 ? 4 + 8 * wideFields.length : 0);
  if (isInDirectory) bytes.u16(0, 0, 0).u32(0, Math.min(start, wide));
  bytes.raw(nameBytes);
  if (wideFields.length > 0) bytes.u16(wideFieldId, 8 * wideFields.length).u64(...wideFields);
  return bytes.finish();
}

function directoryEnd(count: number, start: number, size: number): Uint8Array<ArrayBuffer> {
  const bytes = new LittleEndianWriter();
  if (start >= wide) {
    bytes.u32(0x06064b50).u64(44).u16(45, 45).u32(0, 0).u64(count, count, size, start);
    bytes
      .u32(0x07064b50, 0)
      .u64(start + size)
      .u32(1);
  }
  return bytes.u32(0x06054b50).u16(0, 0, count, count).u32(size, Math.min(start, wide)).u16(0).finish();
}

function dosTime(date: Date): [time: number, day: number] {
  return [
    (date.getHours() << 11) | (date.getMinutes() << 5) | (date.getSeconds() >> 1),
    ((date.getFullYear() - 1980) << 9) | ((date.getMonth() + 1) << 5) | date.getDate(),
  ];
}
