// Measures how fast profiles of other instrument families are converted to CSV, compared with the simplest
// way to write the same columns.
import { convert, defaultConversionConfig } from '../../src/conversion';
import { countingOutput } from '../conversion/recording';
import { joinBytes } from '../instrument/bytes';
import { frameRecord } from '../instrument/records';
import { profilerHeader } from '../records/profiler-header';
import { recordData } from '../records/record-data';
import { report } from './report';

const fileSize = 60e6;
const rounds = 7;
const beams = 4;
const cells = 20;
const encoder = new TextEncoder();

interface Kind {
  readonly id: number;
  /** The first part of a record, before its data blocks. */
  readonly fixedPart: Uint8Array;
  readonly fieldsOf: (view: DataView, data: number) => string[];
}

const dateAt = (view: DataView, at: number) =>
  new Date(
    Date.UTC(
      1900 + view.getUint8(at),
      view.getUint8(at + 1),
      view.getUint8(at + 2),
      view.getUint8(at + 3),
      view.getUint8(at + 4),
      view.getUint8(at + 5),
      Math.floor(view.getUint16(at + 6, true) / 10),
    ),
  )
    .toISOString()
    .slice(0, -1);

/** The three data blocks of a profile, cell by cell. */
function cellsAt(view: DataView, start: number, scaling: number): string[] {
  const fields: string[] = [];
  const each = (write: (index: number) => string) => {
    for (let cell = 0; cell < cells; cell++)
      for (let beam = 0; beam < beams; beam++) fields.push(write(beam * cells + cell));
  };
  const amplitudes = start + 2 * beams * cells;
  each((index) => (view.getInt16(start + 2 * index, true) * scaling).toFixed(3));
  each((index) => (view.getUint8(amplitudes + index) * 0.5).toFixed(1));
  each((index) => String(view.getUint8(amplitudes + beams * cells + index)));
  return fields;
}

const kinds: Readonly<Record<string, Kind>> = {
  DF3: {
    id: 22,
    fixedPart: profilerHeader({ u16: { 2: 0b1110_0000, 30: (beams << 12) | cells } }),
    fieldsOf: (view, data) => [
      dateAt(view, data + 8),
      String(view.getUint32(data + 4, true)),
      (view.getUint16(data + 16, true) / 10).toFixed(1),
      (view.getInt16(data + 18, true) / 100).toFixed(2),
      (view.getUint32(data + 20, true) / 1000).toFixed(3),
      (view.getUint16(data + 24, true) / 100).toFixed(2),
      (view.getInt16(data + 26, true) / 100).toFixed(2),
      (view.getInt16(data + 28, true) / 100).toFixed(2),
      (view.getUint16(data + 32, true) / 1000).toFixed(4),
      (view.getUint16(data + 38, true) / 10).toFixed(1),
      String(view.getUint32(data + 72, true)),
      'RTC alarm',
      (view.getUint16(data + 34, true) / 1000).toFixed(4),
      String(view.getUint8(data + 31) >> 4),
      'ENU',
      String(view.getUint16(data + 30, true) & 0x3ff),
      ...cellsAt(view, data + 76, 0.001),
    ],
  },
  DF7: {
    id: 38,
    fixedPart: recordData(160, {
      u8: { 8: 0b111, 24: [124, 4, 6, 7, 8, 9], 76: beams },
      u16: { 2: 160, 78: cells },
      f32: {
        32: [1482.5, -1.25, 50.5, 60.5, 359.5, -2.25, 1.5, 0.25, 0.5, 0.75, 1.25],
        88: 11.5,
        132: 0.001,
      },
    }),
    fieldsOf: (view, data) => [
      dateAt(view, data + 24),
      view.getFloat32(data + 36, true).toFixed(2),
      view.getFloat32(data + 40, true).toFixed(3),
      ...[48, 52, 56].map((at) => view.getFloat32(data + at, true).toFixed(2)),
      view.getFloat32(data + 60, true).toFixed(3),
      ...[64, 68, 72, 88].map((at) => view.getFloat32(data + at, true).toFixed(2)),
      ...cellsAt(view, data + 160, view.getFloat32(data + 132, true)),
    ],
  },
};

function recordingOf({ id, fixedPart }: Kind): Uint8Array<ArrayBuffer> {
  const records = Array.from({ length: 1000 }, () => {
    const profile = recordData(4 * beams * cells, {
      i16: { 0: Array.from({ length: beams * cells }, () => (Math.random() - 0.5) * 3000) },
      u8: { [2 * beams * cells]: Array.from({ length: 2 * beams * cells }, () => Math.random() * 100) },
    });
    return frameRecord(id, joinBytes([fixedPart, profile]));
  });
  const block = joinBytes(records);
  return joinBytes(Array.from({ length: fileSize / block.length }, () => block)) as Uint8Array<ArrayBuffer>;
}

function plainCsv(bytes: Uint8Array, { fieldsOf }: Kind): number {
  const view = new DataView(bytes.buffer);
  let size = 0;
  let lines: string[] = [];
  for (let at = 0, idx = 0; at < bytes.length; idx++) {
    const data = at + bytes[at + 1];
    lines.push([idx, ...fieldsOf(view, data)].join(';'));
    if (lines.length === 1000) {
      size += encoder.encode(lines.join('\n')).length + 1;
      lines = [];
    }
    at = data + view.getUint16(at + 4, true);
  }
  return size + encoder.encode(lines.join('\n')).length;
}

async function csv(file: Blob): Promise<number> {
  const output = countingOutput();
  await convert({
    files: [file],
    cfg: defaultConversionConfig,
    sensorConfig: { ID: {}, GETCLOCKSTR: {} },
    output,
    idsOfDifferentLength: [],
  });
  return output.size;
}

const median = (values: readonly number[]) => values.toSorted((a, b) => a - b)[values.length >> 1];

for (const [name, kind] of Object.entries(kinds)) {
  const bytes = recordingOf(kind);
  const file = new Blob([bytes]);
  const plain: number[] = [];
  const converted: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const begin = performance.now();
    const plainSize = plainCsv(bytes, kind);
    const between = performance.now();
    const size = await csv(file);
    converted.push(performance.now() - between);
    plain.push(between - begin);
    // The simple way writes no heading, and decimals even for whole numbers.
    if (!(Math.abs(size / plainSize - 1) < 0.1)) throw new Error(`${name}: ${size} bytes, not ${plainSize}`);
  }
  const share = median(converted) / median(plain);
  report(`CSV of ${name} profiles, compared with a plain loop`, share, 'times', { atMost: 0.6 });
}
