/*
 * Streams each file through fflate's compressor and gathers the output in one Blob, so only
 * compressed data accumulates.
 */
import { Zip, ZipDeflate } from 'fflate';

export interface PackedFile {
  name: string;
  content: Blob;
}

/** Creates a zip archive. Files of any length are processed in pieces. */
export async function packFiles(files: readonly PackedFile[]): Promise<Blob> {
  const pieces: Uint8Array<ArrayBuffer>[] = [];
  const archive = new Zip((error, piece) => {
    if (error) throw error;
    pieces.push(piece as Uint8Array<ArrayBuffer>);
  });
  for (const { name, content } of files) {
    const entry = new ZipDeflate(name);
    // Must come before the first push, since `add` connects the entry's output to the archive.
    archive.add(entry);
    const reader = content.stream().getReader();
    for (let read = await reader.read(); !read.done; read = await reader.read()) entry.push(read.value);
    // The final flag closes the entry. For an empty file, this is the only push.
    entry.push(new Uint8Array(), true);
  }
  archive.end();
  return new Blob(pieces, { type: 'application/zip' });
}
