// Measures memory over a simulated month of measuring, from the connection to the subscribers. One hour at
// the instrument's usual rate fills every buffer. In the rest of the month, one second of each minute is
// sent, and all timers run ten times a minute. A leak of a few bytes per record or timer would show as
// megabytes.
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { watch } from 'vue';
import { createInstrument } from '../../src/device/instrument/instrument';
import { createDevice } from '../../src/device/device';
import { FakeConnection } from '../device/fake-connection';
import { recordDive } from '../instrument/dive/record-dive';
import { Instrument as Simulator } from '../instrument/instrument';
import { report } from './report';

const HOUR = 3600;
const MONTH = 30 * 24 * HOUR;
const MINUTE = 60;
const ROUNDS_PER_MINUTE = 10;
const GOAL_MB = 1;

const realSetImmediate = setImmediate;
const timers = new Map<number, () => void>();
let now = Date.UTC(2024, 5, 12);
let nextTimer = 0;
const addTimer = (run: () => void, once: boolean) => {
  const id = ++nextTimer;
  timers.set(id, () => {
    if (once) timers.delete(id);
    run();
  });
  return id;
};
Object.assign(globalThis, {
  setInterval: (run: () => void) => addTimer(run, false),
  setTimeout: (run: () => void) => addTimer(run, true),
  clearInterval: (id: number) => timers.delete(id),
  clearTimeout: (id: number) => timers.delete(id),
});
Date.now = () => now;
performance.now = () => now;

function runTimers(secondsLater: number): void {
  now += secondsLater * 1000;
  for (const run of [...timers.values()]) run();
}

// Between the seconds that are sent, data seems to be missing. The application logs this each time, which
// would hide the result.
const print = console.log;
for (const channel of ['log', 'warn', 'error', 'debug'] as const) console[channel] = () => {};

const link = new FakeConnection();
const device = createDevice();
await device.setConnection(link.descriptor);
device.start();
device.activity.follow('standard', false);
const instrument = createInstrument(device);

let delivered = 0;
for (const className of ['ImuData', 'InsDataV2', 'AhrsDataV2', 'BottomTrackData', 'AdcpData']) {
  const { rawRef } = instrument.dataNew.rawSubscribe(className);
  watch(rawRef, (columns) => (delivered += columns?.dateTime?.length ?? 0), { flush: 'sync' });
  instrument.dataNew.instantSubscribe(className);
}
watch(instrument.dataNew.counterSubscribe(), () => {}, { flush: 'sync' });
watch(instrument.data.getScaledIns(), () => {}, { flush: 'sync' });

const { talvane } = new Simulator({ manualTime: new Date(now) });
const records: Buffer[] = [];
recordDive({ settings: talvane.settings, serialNumber: 300000, start: now, seconds: 60 }, (record) =>
  records.push(Buffer.from(record)),
);
const perSecond = Math.ceil(records.length / 60);

setFlagsFromString('--expose_gc');
const collectGarbage = runInNewContext('gc') as () => void;
async function megabytes(): Promise<number> {
  for (let i = 0; i < 3; i++) {
    collectGarbage();
    await new Promise((resolve) => realSetImmediate(resolve));
  }
  const { heapUsed, external } = process.memoryUsage();
  return (heapUsed + external) / 1e6;
}

let sent = 0;
/** Sends the data of one second, and waits until the data has been read. */
async function sendSecond(second: number): Promise<void> {
  const first = (second % 60) * perSecond;
  const due = records.slice(first, first + perSecond);
  sent += due.length;
  link.receive(new Uint8Array(Buffer.concat(due)));
  await new Promise((resolve) => realSetImmediate(resolve));
}

for (let second = 0; second < HOUR; second++) {
  await sendSecond(second);
  runTimers(1);
}
const afterHour = await megabytes();
for (let minute = HOUR / MINUTE; minute < MONTH / MINUTE; minute++) {
  await sendSecond(minute);
  for (let round = 0; round < ROUNDS_PER_MINUTE; round++) runTimers(MINUTE / ROUNDS_PER_MINUTE);
}
const gained = (await megabytes()) - afterHour;

const counts = [...instrument.dataNew.readRawCounts().values()];
const kept = counts.reduce((sum, { count }) => sum + count, 0);
print(`records received: ${kept} of ${sent}, ${delivered} of them read as columns`);
print(`memory after an hour: ${afterHour.toFixed(1)} MB`);
console.log = print;
report('memory gained in the rest of the month', gained, 'MB', { atMost: GOAL_MB });
report('records lost', sent - kept, `of ${sent}`, { atMost: 1 });
process.exit();
