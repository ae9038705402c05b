// Writes the demo recording, which the application plays if the user has no recording:
//   node scripts/run-ts.mjs tests/instrument/make-demo.ts
import { mkdir, writeFile } from 'node:fs/promises';
import { joinBytes } from './bytes';
import { Instrument } from './instrument';
import { recordDive } from './dive/record-dive';
import { buildText } from './records';

const FILE = 'public/datafiles/demo.talvane';
const START = new Date('2024-06-12T09:30:00Z');
const SERIAL_NUMBER = 300000;

// With fixed values, the file is the same each time it is written.
const { talvane } = new Instrument({ manualTime: START, serialNumber: SERIAL_NUMBER });
const records = [buildText(talvane.configurationText())];
recordDive(
  { settings: talvane.settings, serialNumber: SERIAL_NUMBER, start: START.getTime(), seconds: 180 },
  (record) => records.push(record),
);
await mkdir('public/datafiles', { recursive: true });
await writeFile(FILE, joinBytes(records));
console.log(`${FILE}: ${records.length} records`);
