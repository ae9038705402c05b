// Measures how long it takes to find, check and build the records of a 1 GB data file, and how much memory
// reading the file takes.
import { closeSync, createReadStream, mkdtempSync, openSync, readSync, rmSync, writeSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { Readable } from 'node:stream';
import { RecordCutter, soundHeaders } from '../../src/records';
import { calcCheckSum } from '../../src/records/checksum';
import { createDataset, readDatasets } from '../../src/records/files';
import * as build from '../instrument/records';
import { report } from './report';

const fileSize = 2 ** 30;

/** One second of a dive, with profiles of 50 cells. */
function recordsOfASecond(): Uint8Array[] {
  const row = Array.from({ length: 50 }, (_, cell) => cell / 100);
  const velocityData = [row, row, row] as const;
  const times = (count: number, buildRecord: () => Uint8Array) => Array.from({ length: count }, buildRecord);
  return [
    ...times(20, build.buildImu),
    ...times(20, build.buildMagnetometer),
    ...times(10, build.buildAhrs),
    ...times(10, build.buildIns),
    ...times(8, build.buildBottomTrack),
    ...times(8, build.buildWaterTrack),
    ...times(8, build.buildFastPressure),
    ...times(4, build.buildAltimeter),
    build.buildCurrentProfile({ velocityData }),
    build.buildAdcp({ velocityData }),
  ];
}

function writeFile(file: string): void {
  const minute = Buffer.concat(Array.from({ length: 60 }, recordsOfASecond).flat());
  const output = openSync(file, 'w');
  for (let written = 0; written < fileSize; written += minute.length) writeSync(output, minute);
  closeSync(output);
}

/** Milliseconds for each piece of the file. */
const spent = { bareChecksum: [], findAndCheck: [], bareCopy: [], build: [] } as Record<string, number[]>;

function timed(part: string, work: () => void): void {
  const start = performance.now();
  work();
  spent[part].push(performance.now() - start);
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
const median = (values: readonly number[]) => values.toSorted((a, b) => a - b)[values.length >> 1];

interface Found {
  readonly id: number;
  readonly version: number;
  readonly bytes: Uint8Array;
}

/**
 * Does all parts of the work with the same bytes, piece by piece, so that a busy machine slows down all parts
 * alike.
 */
function measure(bytes: Uint8Array): void {
  timed('bareChecksum', () => calcCheckSum(bytes, 0, bytes.length));
  const wrong = new Set<number>();
  timed('findAndCheck', () => {
    const cutter = new RecordCutter(soundHeaders);
    cutter.add(bytes);
    while (cutter.next()) if (!cutter.isIntact) wrong.add(cutter.position);
  });
  if (wrong.size > 0) throw new Error(`${wrong.size} records with a wrong checksum`);

  const records: Found[] = [];
  const cutter = new RecordCutter(soundHeaders);
  cutter.add(bytes);
  while (cutter.next()) {
    const record = cutter.bytes.subarray(cutter.start, cutter.end);
    records.push({ id: record[2], version: record[record[1]], bytes: record });
  }
  timed('bareCopy', () => {
    for (const record of records) {
      const copy = record.bytes.slice();
      calcCheckSum(copy, 0, 8);
      calcCheckSum(copy, 10, copy.length);
    }
  });
  timed('build', () => {
    for (const { id, version, bytes: record } of records) createDataset(id, version, record);
  });
}

async function peakMegabytes(file: string): Promise<number> {
  let peak = 0;
  let count = 0;
  for await (const _ of readDatasets(Readable.toWeb(createReadStream(file)) as ReadableStream<Uint8Array>)) {
    if (count++ % 1000 > 0) continue;
    const { heapUsed, external } = process.memoryUsage();
    peak = Math.max(peak, heapUsed + external);
  }
  console.log(`records read: ${count}`);
  return peak / 1e6;
}

const folder = mkdtempSync(path.join(tmpdir(), 'records-'));
try {
  const file = path.join(folder, 'dive.bin');
  writeFile(file);
  report('memory while reading 1 GB', await peakMegabytes(file), 'MB', { atMost: 50 });

  const input = openSync(file, 'r');
  const chunk = new Uint8Array(2 ** 20);
  for (let length = readSync(input, chunk); length > 0; length = readSync(input, chunk)) {
    measure(chunk.subarray(0, length));
  }
  closeSync(input);
  // Finding and checking create no garbage, so the median leaves out only delays by other programs.
  const search = median(spent.findAndCheck) / median(spent.bareChecksum);
  report('finding and checking records', search, 'bare checksum passes', { atMost: 3 });
  const building = sum(spent.build) / sum(spent.bareCopy);
  report('building record objects', building, 'bare copies with their checksums', { atMost: 1.5 });
} finally {
  rmSync(folder, { recursive: true });
}
