import { joinBytes, wrapped } from './bytes';
import { LargeRecording, type DataSet } from './large-recording';
import { buildText } from './records';

/** Values of the argument SRC of DOWNLOAD and LISTFILES. */
export const SOURCES = { sensor: 0, debug: 1, configuration: 2 } as const;

export interface RecorderFile {
  fileId: number;
  /** Seconds since 1970, or since the start of the instrument if the clock was not set. */
  start: number;
  end: number;
  sensor: DataSet;
  debug: DataSet;
  configuration: Uint8Array;
}

/** Maximum size of a recording, because the simulated recorder keeps its recordings in memory. */
const MAX_BYTES = 64 * 1024 * 1024;
const FIRST_BYTES = 64 * 1024;
const DOPPLER_RECORDS = new Set([170, 180, 190, 192]);
const DOPPLER_FAMILY = 0x16;

export class Recorder {
  /** Newest first, as the instrument lists them. */
  files: RecorderFile[] = [];
  private recording: { bytes: Uint8Array; length: number; configuration: string } | null = null;
  private lastId = 0;

  begin(configuration: string): void {
    this.recording = { bytes: new Uint8Array(FIRST_BYTES), length: 0, configuration };
  }

  add(record: Uint8Array): void {
    const { recording } = this;
    if (!recording) return;
    const length = recording.length + record.length;
    if (length > MAX_BYTES) return;
    if (length > recording.bytes.length) {
      const larger = new Uint8Array(2 * recording.bytes.length);
      larger.set(recording.bytes);
      recording.bytes = larger;
    }
    recording.bytes.set(record, recording.length);
    recording.length = length;
  }

  /** `start` and `end` are in seconds. */
  finish(start: number, end: number): void {
    if (!this.recording) return;
    const { bytes, length, configuration } = this.recording;
    this.recording = null;
    const sensor = bytes.slice(0, length);
    const debug = joinBytes(dopplerRecords(sensor).map((record) => wrapped(record)));
    this.keep({ start, end, sensor, debug, configuration });
  }

  /** Adds a recording of any size, which takes no memory. */
  addLarge(length: number, start: number, end: number, configuration: string): void {
    const debug = new LargeRecording(Math.floor(length / 3));
    this.keep({ start, end, sensor: new LargeRecording(length), debug, configuration });
  }

  format(): void {
    this.files = [];
  }

  private keep(file: Omit<RecorderFile, 'fileId' | 'configuration'> & { configuration: string }): void {
    this.lastId++;
    this.files.unshift({
      ...file,
      fileId: this.lastId,
      start: Math.floor(file.start),
      end: Math.floor(file.end),
      configuration: joinBytes([
        buildText(file.configuration),
        buildText(file.configuration, { family: DOPPLER_FAMILY }),
      ]),
    });
  }
}

/** Returns the records of the Doppler unit, which the recorder also stores separately. */
function dopplerRecords(bytes: Uint8Array): Uint8Array[] {
  const records: Uint8Array[] = [];
  const view = new DataView(bytes.buffer);
  for (let at = 0; at < bytes.length;) {
    const headerSize = bytes[at + 1]!;
    const length =
      headerSize + (headerSize === 12 ? view.getUint32(at + 4, true) : view.getUint16(at + 4, true));
    if (DOPPLER_RECORDS.has(bytes[at + 2]!)) records.push(bytes.subarray(at, at + length));
    at += length;
  }
  return records;
}
