// Runs in the page of the benchmark `live-views`. Shows an instrument that sends at its highest rates: either
// every card and twelve charts, or the view of one sensor.
import { createPinia } from 'pinia';
import { createApp, h, type App, type VNode } from 'vue';
import { createMemoryHistory, createRouter } from 'vue-router';
import { i18n } from '../../../src/core';
import { useInstrumentStore } from '../../../src/device';
import { createInstrument, type Instrument } from '../../../src/device/instrument/instrument';
import { createDevice } from '../../../src/device/device';
import { liveCharts } from '../../../src/pages/live/charts/chart-table';
import LiveChart from '../../../src/pages/live/charts/LiveChart.vue';
import LiveCharts from '../../../src/pages/live/charts/LiveCharts.vue';
import { ahrsView } from '../../../src/pages/live/ahrs/ahrs-view';
import { dopplerTabs } from '../../../src/pages/live/doppler/doppler-views';
import SensorView from '../../../src/pages/live/sensor-view/SensorView.vue';
import { sensorTabs } from '../../../src/pages/live/sensors/sensor-views';
import LiveTables from '../../../src/pages/live/tables/LiveTables.vue';
import { installTheme } from '../../../src/ui';
import { RepeatedStreams } from '../../instrument/dive/repeated-streams';
import { parseFirmwareVersion } from '../../instrument/firmware-version';
import { buildFastPressure } from '../../instrument/records';
import { Settings } from '../../instrument/settings';

type Bytes = Uint8Array<ArrayBuffer>;

let source: ReadableStreamDefaultController<Bytes>;

/** The instrument's records at the highest rates that its settings allow, except for the fast pressure. */
function createStreams(deliver: (record: Uint8Array) => void): RepeatedStreams {
  const settings = new Settings(parseFirmwareVersion('5.0'));
  settings.preset('AHRS', { FREQ: 100 });
  settings.preset('NAV', { FREQ: 100 });
  settings.preset('TRIG', { FREQ: 8, ALTI: 2, CP: 2 });
  settings.preset('FASTPRESSURE', { DS: 'OFF' });
  const start = Date.now();
  return new RepeatedStreams({
    settings,
    serialNumber: 300000,
    mode: 'standard',
    startTime: () => start,
    origin: () => ({ latitude: 59.85, longitude: 10.55 }),
    bottomAlwaysFound: () => true,
    deliver,
  });
}

async function connectInstrument(): Promise<Instrument> {
  const connection = {
    readable: new ReadableStream<Bytes>({ start: (controller) => void (source = controller) }),
    writable: new WritableStream<Uint8Array>(),
    reconnect: async () => connection,
    disconnect: async () => {},
    setDisconnectListener() {},
    removeDisconnectListener() {},
  };
  const device = createDevice();
  await device.setConnection({
    type: 'NETWORK',
    connectOptions: { host: 'simulated', useUdpData: false, isTalvane: true },
    commandConnection: connection,
    disconnectAll: async () => {},
  });
  device.start();
  device.activity.follow('standard', false);
  return createInstrument(device);
}

const area = (...content: unknown[]) =>
  h('div', { style: 'display:flex;flex-direction:column;width:50%;height:100vh' }, content as never);

function allCardsAndCharts(instrument: Instrument): () => VNode {
  const { rawRef: imu } = instrument.dataNew.rawSubscribe('ImuData');
  return () =>
    h('div', { style: 'display:flex' }, [
      area(h(LiveTables, { instrument })),
      area(
        h(LiveCharts, { instrument }),
        // The twelfth chart. It receives its batch as from a page.
        h(LiveChart, {
          style: 'height:200px',
          spec: liveCharts[7]!,
          dataStore: instrument.dataNew,
          className: 'ImuData',
          batch: imu.value,
          isSelected: true,
          historyLength: 60,
        }),
      ),
    ]);
}

/** The view of one tab, or of the AHRS page. */
function sensorView(id: string): () => VNode {
  const tab = [...dopplerTabs, ...sensorTabs].find((each) => each.id === id);
  const content = () => (tab ? h(tab.Content!, tab.contentProps) : h(SensorView, { view: ahrsView }));
  return () => h('div', { style: 'height:100vh' }, content());
}

let app: App | undefined;

async function show(view?: string): Promise<void> {
  app?.unmount();
  const instrument = await connectInstrument();
  app = createApp(() => content());
  installTheme(app);
  app
    .use(createPinia())
    .use(i18n)
    .use(createRouter({ history: createMemoryHistory(), routes: [] }));
  const content = view ? sensorView(view) : allCardsAndCharts(instrument);
  await useInstrumentStore().setInstrument(instrument);
  app.mount(document.body.appendChild(document.createElement('div')));
}

/** Shows the view again, and returns the longest time that this blocked the page, in milliseconds. */
async function showAgain(view: string): Promise<number> {
  let longest = 0;
  const watcher = new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
  });
  watcher.observe({ type: 'longtask' });
  await show(view);
  await new Promise((resolve) => setTimeout(resolve, 2000));
  watcher.disconnect();
  return longest;
}

const PRESSURE_HZ = 30;
/** The time at which each fast-pressure value was sent. The key is the text that the value's card shows. */
const sentAt = new Map<string, number>();
let pressures = 0;

function sendPressure(): void {
  const pressure = 1 + (pressures++ % 30_000) / 10_000;
  sentAt.set(pressure.toFixed(4), performance.now());
  source.enqueue(buildFastPressure({ time: Date.now(), pressure }) as Bytes);
}

/**
 * Sends records in real time. Returns how many frames were drawn, and how old each new value was when it was
 * on the screen.
 */
async function watchLive(seconds: number): Promise<{ framesPerSecond: number; latencies: number[] }> {
  const liveStreams = createStreams(sendRecord);
  const start = performance.now();
  const latencies: number[] = [];
  let frames = 0;
  let shown = '';
  const sender = setInterval(() => liveStreams.advance((performance.now() - start) / 1000), 10);
  const pressureSender = setInterval(sendPressure, 1000 / PRESSURE_HZ);
  await new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    // A message that is sent during a frame arrives after the frame has been drawn.
    port1.onmessage = () => {
      const card = [...document.querySelectorAll('.data-card')].find((each) =>
        each.textContent!.startsWith('Fast Pressure'),
      );
      const text = card?.querySelector('.value')?.textContent?.trim() ?? '';
      if (text !== shown && sentAt.has(text)) latencies.push(performance.now() - sentAt.get(text)!);
      shown = text;
      if (performance.now() - start > seconds * 1000) resolve();
    };
    function onFrame(): void {
      frames++;
      port2.postMessage(0);
      requestAnimationFrame(onFrame);
    }
    requestAnimationFrame(onFrame);
  });
  clearInterval(sender);
  clearInterval(pressureSender);
  return { framesPerSecond: frames / seconds, latencies };
}

const frames: FrameRequestCallback[] = [];
const timers = new Map<number, { due: number; run: () => void }>();
let simulatedNow = Date.now();

/** From now on, time passes only in `passTime`. */
function stopClock(): void {
  let nextTimer = 1;
  const addTimer = (run: () => void, ms: number, isRepeated: boolean) => {
    const id = nextTimer++;
    const timer = {
      due: simulatedNow + ms,
      run() {
        if (isRepeated) timer.due = simulatedNow + ms;
        else timers.delete(id);
        run();
      },
    };
    timers.set(id, timer);
    return id;
  };
  Object.assign(window, {
    setInterval: (run: () => void, ms = 0) => addTimer(run, ms, true),
    setTimeout: (run: () => void, ms = 0) => addTimer(run, ms, false),
    clearInterval: (id: number) => timers.delete(id),
    clearTimeout: (id: number) => timers.delete(id),
    requestAnimationFrame: (run: FrameRequestCallback) => frames.push(run),
  });
  Date.now = () => simulatedNow;
  performance.now = () => simulatedNow;
}

let streams: RepeatedStreams | undefined;
let streamStart = 0;
/** Kinds of records that were sent in this step. Undefined if more than one record of each kind is sent. */
let sentKinds: Set<number> | undefined;

function sendRecord(record: Uint8Array): void {
  const kind = record[2]!;
  if (sentKinds?.has(kind)) return;
  sentKinds?.add(kind);
  source.enqueue(record.slice() as Bytes);
}

/**
 * Lets simulated time pass. Each step sends the records of its time, or one record of each kind, then runs
 * every timer that is due once, and draws a frame.
 */
async function passTime(seconds: number, stepSeconds: number, isEachKindOnce = false): Promise<void> {
  const { port1, port2 } = new MessageChannel();
  streamStart ||= simulatedNow;
  streams ??= createStreams(sendRecord);
  for (let passed = 0; passed < seconds; passed += stepSeconds) {
    simulatedNow += stepSeconds * 1000;
    if (isEachKindOnce) sentKinds = new Set();
    streams.advance((simulatedNow - streamStart) / 1000);
    for (let count = isEachKindOnce ? 1 : stepSeconds * PRESSURE_HZ; count > 0; count--) sendPressure();
    await new Promise((resolve) => {
      port1.onmessage = resolve; // by then, the records have been read
      port2.postMessage(0);
    });
    for (const { due, run } of [...timers.values()]) if (due <= simulatedNow) run();
    await Promise.resolve();
    for (const run of frames.splice(0)) run(simulatedNow);
  }
  sentKinds = undefined;
  sentAt.clear();
}

const page = { show, showAgain, watchLive, stopClock, passTime };
export type LiveViewsPage = typeof page;
Object.assign(window, { page });
