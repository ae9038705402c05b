// Measures how fast recordings are scanned and converted, compared with the simplest code for the same task,
// for 200 MB of a dive.
import { closeSync, mkdtempSync, openSync, readFileSync, readSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { convert, defaultConversionConfig, scan, type ConversionConfig } from '../../src/conversion';
import { calcCheckSum } from '../../src/records/checksum';
import { countingOutput, inputFile, writeRecording } from '../conversion/recording';
import { report } from './report';

const fileSize = 200e6;
const rounds = 5;

const encoder = new TextEncoder();

function dateAt(view: DataView, data: number): string {
  const milliseconds = view.getUint32(data + 4, true) * 1000 + view.getUint32(data + 8, true) / 1000;
  return new Date(milliseconds).toISOString();
}

function floatsAt(view: DataView, at: number, count: number): string[] {
  return Array.from({ length: count }, (_, index) => view.getFloat32(at + 4 * index, true).toFixed(4));
}

/** Writes the basic columns of each record in the simplest way. */
const plainFields: Readonly<Record<number, (view: DataView, data: number) => string[]>> = {
  130: (view, data) => [dateAt(view, data), ...floatsAt(view, data + view.getUint8(data + 1), 6)],
  210: (view, data) => {
    const block = data + view.getUint8(data + 1);
    const quality = floatsAt(view, data + 28, 1);
    return [dateAt(view, data), ...quality, ...floatsAt(view, block, 7), ...floatsAt(view, block + 64, 2)];
  },
  192: (view, data) => {
    const block = data + view.getUint8(data + 1);
    const cells = view.getUint16(data + 44, true);
    const fields = [dateAt(view, data), 'Vehicle'];
    for (let cell = 0; cell < cells; cell++) {
      for (let row = 0; row < 3; row++) {
        fields.push((view.getInt16(block + 2 * (row * cells + cell), true) * 0.001).toFixed(3));
      }
    }
    return fields;
  },
};

function plainCsv(bytes: Uint8Array, id: number): number {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  let size = 0;
  let lines: string[] = [];
  for (let at = 0, idx = 0; at < bytes.length; idx++) {
    const data = at + bytes[at + 1];
    if (bytes[at + 2] === id) lines.push([idx, ...plainFields[id](view, data)].join(';'));
    if (lines.length === 1000) {
      size += encoder.encode(lines.join('\n')).length + 1;
      lines = [];
    }
    at = data + view.getUint16(at + 4, true);
  }
  return size + encoder.encode(lines.join('\n')).length;
}

function readAgain(file: string, bytes: Uint8Array): void {
  const input = openSync(file, 'r');
  for (
    let at = 0;
    at < bytes.length;
    at += readSync(input, bytes, at, Math.min(2 ** 20, bytes.length - at), null)
  );
  closeSync(input);
}

const spent: Record<string, number[]> = {};

async function timed<T>(part: string, work: () => T | Promise<T>): Promise<T> {
  const start = performance.now();
  const result = await work();
  (spent[part] ??= []).push(performance.now() - start);
  return result;
}

const median = (part: string) => spent[part].toSorted((a, b) => a - b)[rounds >> 1];

const folder = mkdtempSync(path.join(tmpdir(), 'conversion-'));
try {
  const file = path.join(folder, 'dive.bin');
  writeRecording(file, fileSize);
  const bytes = readFileSync(file);
  const files = [inputFile(file)];
  const { sensorConfig } = await scan({ files });

  /** Returns the size of the output. */
  async function converted(changes: Partial<ConversionConfig>): Promise<number> {
    const output = countingOutput();
    const cfg = { ...defaultConversionConfig, ...changes };
    await convert({ files, cfg, sensorConfig, output, idsOfDifferentLength: [] });
    return output.size;
  }

  const ids = { IMU: 130, AHRS: 210, 'current profile': 192 };
  const sizes: Record<string, number> = {};
  for (let round = 0; round < rounds; round++) {
    await timed('checksum', () => calcCheckSum(bytes, 0, bytes.length));
    await timed('scan', () => scan({ files }));
    for (const [name, id] of Object.entries(ids)) {
      const plainSize = await timed(`plain ${name}`, () => {
        readAgain(file, bytes);
        return plainCsv(bytes, id);
      });
      sizes[name] = await timed(name, () => converted({ validDatasetIds: [id] }));
      // The sizes differ a little, because the application writes whole numbers without decimals.
      if (!(Math.abs(sizes[name] / plainSize - 1) < 0.15))
        throw new Error(`${name}: ${sizes[name]} bytes, not ${plainSize}`);
    }
    sizes.zip = await timed('zip', () => converted({ outputFormat: 'Zip' }));
    await timed('MATLAB', () => converted({ outputFormat: 'Matlab' }));
  }

  report('scan, in bare checksum passes', median('scan') / median('checksum'), 'times', { atMost: 2.5 });
  for (const name of Object.keys(ids)) {
    report(
      `CSV of the ${name}, compared with a plain loop`,
      median(name) / median(`plain ${name}`),
      'times',
      { atMost: 0.6 },
    );
  }
  const zip = median('zip') / sizes.zip;
  report(
    'zip, for each MB of text compared with the CSV of the IMU',
    zip / (median('IMU') / sizes.IMU),
    'times',
    { atMost: 1 },
  );
  report('MATLAB, compared with the zip', median('MATLAB') / median('zip'), 'times', { atMost: 1 });
} finally {
  rmSync(folder, { recursive: true });
}
