// Measures how fast the export columns of a recording are read, compared with a loop over a DataView that
// knows the layout, and with the simplest way to write the values as text.
import {
  ExportLevel,
  columnReader,
  placeFor,
  type ColumnReader,
  type RecordClass,
  type RecordPlace,
} from '../../src/records';
import { talvaneDataTypes } from '../../src/records/talvane';
import * as build from '../instrument/records';
import { report } from './report';

const chunkBytes = 2 ** 20;
const rounds = 40;
const cells = 20;

interface Kind {
  readonly name: string;
  readonly recordClass: RecordClass;
  readonly record: Uint8Array;
  /** Reads the basic columns without the application's code, and returns their sum. Dates count in milliseconds. */
  readonly sumByHand: (view: DataView, data: number) => number;
}

const row = Array.from({ length: cells }, (_, cell) => cell / 100 - 0.1);
const { ImuData, AhrsDataV2, CurrentProfileData } = talvaneDataTypes;

const kinds: readonly Kind[] = [
  {
    name: 'IMU',
    recordClass: ImuData,
    record: build.buildImu({ temperature: 11.3 }),
    sumByHand: (view, data) =>
      milliseconds(view, data) + sumOfFloats(view, data + view.getUint8(data + 1), 6),
  },
  {
    name: 'AHRS',
    recordClass: AhrsDataV2,
    record: build.buildAhrs(),
    sumByHand(view, data) {
      const block = data + view.getUint8(data + 1);
      const attitude = sumOfFloats(view, block, 7) + sumOfFloats(view, block + 64, 2);
      return milliseconds(view, data) + view.getFloat32(data + 28, true) + attitude;
    },
  },
  {
    name: 'current profile',
    recordClass: CurrentProfileData,
    record: build.buildCurrentProfile({ velocityData: [row, row, row] }),
    sumByHand(view, data) {
      const start = data + view.getUint8(data + 1);
      const end = start + 6 * view.getUint16(data + 44, true);
      let sum = milliseconds(view, data);
      for (let at = start; at < end; at += 2) {
        const stored = view.getInt16(at, true);
        sum += stored === -32768 ? -Infinity : stored * 0.001;
      }
      return sum;
    },
  },
];

function milliseconds(view: DataView, data: number): number {
  return Math.trunc(view.getUint32(data + 4, true) * 1000 + view.getUint32(data + 8, true) / 1000);
}

function sumOfFloats(view: DataView, at: number, count: number): number {
  let sum = 0;
  for (let index = 0; index < count; index++) sum += view.getFloat32(at + 4 * index, true);
  return sum;
}

function sumOfColumns(columns: readonly ColumnReader[], place: RecordPlace): number {
  let sum = 0;
  for (const column of columns) {
    const value = column.read(place);
    if (typeof value === 'number') sum += value;
    else if (Array.isArray(value)) sum += sumOfRows(value as number[][]);
  }
  return sum;
}

function sumOfRows(rows: readonly (readonly number[])[]): number {
  let sum = 0;
  for (const values of rows) for (let index = 0; index < values.length; index++) sum += values[index];
  return sum;
}

const encoder = new TextEncoder();

function textOf(columns: readonly ColumnReader[], place: RecordPlace): Uint8Array {
  const fields: string[] = [];
  for (const column of columns) {
    const value = column.read(place);
    if (column.isDate) fields.push(new Date(value as number).toISOString());
    else if (typeof value === 'number') fields.push(value.toFixed(4));
    else if (typeof value === 'string') fields.push(value);
    else for (const values of value as number[][]) for (const cell of values) fields.push(cell.toFixed(4));
  }
  return encoder.encode(fields.join(';'));
}

function prepare(kind: Kind) {
  const bytes = new Uint8Array(chunkBytes);
  const starts: number[] = [];
  for (let at = 0; at + kind.record.length <= bytes.length; at += kind.record.length) {
    bytes.set(kind.record, at);
    starts.push(at);
  }
  const columns = Object.values(kind.recordClass.exportConfig)
    .filter(({ level }) => level >= ExportLevel.basic)
    .map(({ path }) => columnReader(kind.recordClass, path));
  return {
    ...kind,
    bytes,
    starts,
    columns,
    place: placeFor(kind.recordClass),
    spent: { byHand: [] as number[], columns: [] as number[], text: [] as number[] },
  };
}

function timed(spent: number[], work: () => number): number {
  const begin = performance.now();
  const result = work();
  spent.push(performance.now() - begin);
  return result;
}

const median = (values: readonly number[]) => values.toSorted((a, b) => a - b)[values.length >> 1];

// All kinds take turns, as in a recording. Otherwise, the engine could optimize the code for a single kind.
const prepared = kinds.map(prepare);
for (let round = 0; round < rounds; round++) {
  for (const { name, bytes, starts, columns, place, record, sumByHand, spent } of prepared) {
    const headerSize = record[1];
    const view = new DataView(bytes.buffer);
    const expected = timed(spent.byHand, () => {
      let sum = 0;
      for (const start of starts) sum += sumByHand(view, start + headerSize);
      return sum;
    });
    const inPlace = (read: () => number) => () => {
      let sum = 0;
      for (const start of starts) {
        place.moveTo(bytes, start, start + record.length);
        sum += read();
      }
      return sum;
    };
    const found = timed(
      spent.columns,
      inPlace(() => sumOfColumns(columns, place)),
    );
    timed(
      spent.text,
      inPlace(() => textOf(columns, place).length),
    );
    if (!(Math.abs(found / expected - 1) < 1e-12)) throw new Error(`${name}: ${found} is not ${expected}`);
  }
}

for (const { name, spent } of prepared) {
  const columns = median(spent.columns);
  report(`${name}, compared with a bare loop`, columns / median(spent.byHand), 'loops', { atMost: 10 });
  report(`${name}, compared with plain text`, columns / median(spent.text), 'texts', { atMost: 0.1 });
}
