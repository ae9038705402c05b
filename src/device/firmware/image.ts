import { unzipSync, type UnzipOptions } from 'fflate';
import { toHex } from '../../core';
import { crc32 } from '../../protocol';
import type { Bytes } from '../types';

export interface FirmwareImage {
  data: Bytes;
  /** Whether a main image starts with `MAIN_IMAGE_MARK`, or a DVL image is not empty. */
  fileOk: boolean;
  /** SHA-1 in hexadecimal. */
  checksum: string;
  /** Version from the file name, or "unknown". */
  version: string;
}

const UNKNOWN_VERSION = 'unknown';
const MAIN_IMAGE_MARK = 0x3db8f396;
/** Far above the size of any firmware. A damaged archive can claim any size for its files. */
const MAX_BYTES = 64 * 1024 * 1024;

export function versionFromFileName(name: string, marker: string, suffix: string): string {
  const at = name.indexOf(marker);
  if (!name.endsWith(suffix) || at < 0) return UNKNOWN_VERSION;
  return name.slice(at + marker.length, -suffix.length);
}

async function sha1(data: Bytes): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-1', data));
  return Array.from(digest, (byte) => toHex(byte)).join('');
}

export async function readMainImage(data: Bytes, name: string): Promise<FirmwareImage> {
  if (data.length < 4) throw new Error('The file is too small to be a firmware file');
  return {
    data,
    fileOk: new DataView(data.buffer, data.byteOffset).getUint32(0) === MAIN_IMAGE_MARK,
    checksum: await sha1(data),
    version: versionFromFileName(name, '-v', '.bin'),
  };
}

export async function readDvlImage(data: Bytes, name: string): Promise<FirmwareImage> {
  return {
    data,
    fileOk: data.length > 0,
    checksum: await sha1(data),
    version: versionFromFileName(name, '_V', '.ldr'),
  };
}

export async function readFile(file: Blob): Promise<Bytes> {
  requireSize(file.size);
  return new Uint8Array(await file.arrayBuffer());
}

function requireSize(byteCount: number): void {
  if (byteCount > MAX_BYTES) throw new Error('The file is too large to be a firmware file');
}

interface BundledFile {
  name: string;
  data: Bytes;
}

/** Errors of the zip library have a code and a message for developers: replaces them with a message for users. */
function unpack(archive: Bytes, options: UnzipOptions): Record<string, Uint8Array> {
  try {
    return unzipSync(archive, options);
  } catch (error) {
    if (!(error instanceof Error && 'code' in error)) throw error;
    throw new Error('This is not a zip file, or it is damaged', { cause: error });
  }
}

/** Reads the main image and the DVL image from a zip archive. Either of them can be missing. */
export function readBundle(archive: Bytes): { main?: BundledFile; dvl?: BundledFile } {
  const found: { [Kind in 'bin' | 'ldr']?: { path: string; position: number } } = {};
  let position = 0;
  const files = unpack(archive, {
    filter({ name: path, originalSize }) {
      const kinds = (['bin', 'ldr'] as const).filter((kind) => path.toLowerCase().includes(`.${kind}`));
      for (const kind of kinds) {
        if (found[kind]) throw new Error(`Multiple ${kind} files exist in Zip file`);
        found[kind] = { path, position };
        requireSize(originalSize);
      }
      position++;
      return kinds.length > 0;
    },
  });
  const checksums = checksumsOf(archive);

  function fileOf(kind: 'bin' | 'ldr'): BundledFile | undefined {
    const entry = found[kind];
    if (!entry) return undefined;
    const data = files[entry.path] as Bytes;
    if (crc32(data) !== checksums[entry.position]) throw new Error(`${entry.path} is damaged`);
    return { name: entry.path.split(/[\\/]/).at(-1)!, data };
  }
  return { main: fileOf('bin'), dvl: fileOf('ldr') };
}

const DIRECTORY_END = { mark: 0x06054b50, length: 22, count: 10, directory: 16 };
const DIRECTORY_ENTRY = { length: 46, checksum: 16, variableLengths: [28, 30, 32] };

/** Returns the CRC-32 of each entry, in the archive's order. The zip library does not check them. */
function checksumsOf(archive: Bytes): number[] {
  const view = new DataView(archive.buffer, archive.byteOffset, archive.length);
  let end = archive.length - DIRECTORY_END.length;
  while (view.getUint32(end, true) !== DIRECTORY_END.mark) end--;
  let at = view.getUint32(end + DIRECTORY_END.directory, true);
  return Array.from({ length: view.getUint16(end + DIRECTORY_END.count, true) }, () => {
    const checksum = view.getUint32(at + DIRECTORY_ENTRY.checksum, true);
    const lengths = DIRECTORY_ENTRY.variableLengths.map((offset) => view.getUint16(at + offset, true));
    at += lengths.reduce((sum, length) => sum + length, DIRECTORY_ENTRY.length);
    return checksum;
  });
}
