import { closeSync, openSync, statSync, writeSync } from 'node:fs';
import { open } from 'node:fs/promises';
import type { InputFile, OutputFile } from '../../src/conversion';
import * as build from '../instrument/records';

const cells = 50;
const secondsOfBlock = 900;

/** Returns the records of one second of a dive, with values that vary like measured ones. */
function recordsOfASecond(time: number): Uint8Array[] {
  const vary = (size = 1) => (Math.random() - 0.5) * size;
  const vector = (size?: number) => ({ x: vary(size), y: vary(size), z: vary(size) });
  const row = () => Array.from({ length: cells }, () => vary());
  const bytes = () => Array.from({ length: cells }, () => Math.floor(Math.random() * 64));
  const times = (count: number, buildRecord: (values: { time: number }) => Uint8Array) =>
    Array.from({ length: count }, (_, index) => buildRecord({ time: time + (index * 1000) / count }));
  const profile = { velocityData: [row(), row(), row()] as const, pressure: 5 + vary() };
  const perCell = [bytes(), bytes(), bytes()] as const;
  return [
    ...times(20, (at) =>
      build.buildImu({ ...at, accelerometer: vector(20), gyro: vector(), temperature: 15 + vary() }),
    ),
    ...times(20, (at) => build.buildMagnetometer({ ...at, magnetometer: vector() })),
    ...times(10, (at) => build.buildAhrs({ ...at, roll: vary(9), pitch: vary(9), heading: 180 + vary(360) })),
    ...times(10, (at) => build.buildIns({ ...at, roll: vary(9), pitch: vary(9), heading: 180 + vary(360) })),
    ...times(8, build.buildBottomTrack),
    ...times(8, build.buildWaterTrack),
    ...times(8, (at) => build.buildFastPressure({ ...at, pressure: 5 + vary() })),
    ...times(4, build.buildAltimeter),
    build.buildCurrentProfile({ time, ...profile, amplitudeData: perCell, correlationData: perCell }),
    build.buildAdcp({ time, ...profile, qcData: perCell }),
  ];
}

/** Writes a long dive. It repeats the same 15 minutes with later times. */
export function writeRecording(file: string, size: number): void {
  const start = Date.UTC(2025, 0, 31, 12);
  const block = Array.from({ length: secondsOfBlock }, (_, second) =>
    recordsOfASecond(start + second * 1000),
  ).flat();
  const output = openSync(file, 'w');
  for (let written = 0; written < size;) {
    written += writeSync(output, Buffer.concat(block));
    for (const record of block) build.postpone(record, secondsOfBlock);
  }
  closeSync(output);
}

/** An input file that reads into the memory of the caller, like a `File` of the page. */
export function inputFile(path: string): InputFile {
  return { size: statSync(path).size, slice: (start) => ({ stream: () => streamFrom(path, start) }) };
}

function streamFrom(path: string, start: number): ReadableStream<Uint8Array<ArrayBuffer>> {
  const opened = open(path);
  let position = start;
  return new ReadableStream({
    type: 'bytes',
    async pull(controller) {
      const handle = await opened;
      const view = controller.byobRequest!.view as Uint8Array;
      const { bytesRead } = await handle.read(view, 0, view.byteLength, position);
      position += bytesRead;
      if (bytesRead === 0) {
        await handle.close();
        controller.close();
      }
      controller.byobRequest!.respond(bytesRead);
    },
    cancel: async () => (await opened).close(),
  });
}

/** Counts the written bytes without keeping them. */
export function countingOutput(): OutputFile & { size: number } {
  const output = {
    size: 0,
    createWritable: async () => ({
      async write(data: Uint8Array | Blob) {
        output.size += data instanceof Blob ? data.size : data.length;
      },
      close: async () => {},
      abort: async () => {},
    }),
  };
  return output;
}
