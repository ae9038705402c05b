// @vitest-environment happy-dom
import { createPinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { nextTick, ref } from 'vue';
import { kit, recordCharts } from '../../../../tests/charts/recording-kit';
import {
  buildAhrs,
  buildBottomTrack,
  buildImu,
  buildIns,
  buildSpectrum,
  withWrongDataChecksum,
} from '../../../../tests/instrument/records';
import { mountInApp } from '../../../../tests/ui/mount';
import type { LineSeries } from '../../../charts/kit';
import { useInstrumentStore, type Instrument } from '../../../device';
import { createDataStoreManager } from '../../../device/live/data-store-manager';
import { RecordRingBuffer } from '../../../device/live/record-ring-buffer';
import { recordFromBytes, type TalvaneRecords } from '../../../device/live/talvane-records';
import { chartClasses, liveCharts } from './chart-table';
import LiveCharts from './LiveCharts.vue';

const dataNew = createDataStoreManager(
  [...chartClasses, 'SpectrumDataV3'].map((className) => new RecordRingBuffer(className, 100)),
  50,
);
const isStreaming = ref(true);
const measuring = {
  device: { connectionType: 'FILE', state: { isStreaming, connectionType: ref('FILE') } },
  dataNew,
  replacement: ref(),
  id: {},
  config: {},
} as unknown as Instrument;
recordCharts();
beforeEach(() => {
  vi.useFakeTimers();
  isStreaming.value = true;
  dataNew.reset();
  dataNew.start();
});
afterEach(() => {
  dataNew.stop();
  vi.useRealTimers();
});

async function receive(records: Partial<Record<keyof TalvaneRecords, Uint8Array>>): Promise<void> {
  for (const [className, bytes] of Object.entries(records)) {
    dataNew.addData(recordFromBytes(className as keyof TalvaneRecords, bytes));
  }
  vi.advanceTimersByTime(50);
  await nextTick();
}

/** Returns the values of a chart's lines. */
function linesOf(option: string): number[][] {
  const chart = kit.charts[liveCharts.findIndex((spec) => spec.option === option)];
  return (chart.series as LineSeries[]).map((line) => [...line.data.readBack().value]);
}

it('draws the selected charts, with the heading of the INS if there is one', async () => {
  const pinia = createPinia();
  const view = mountInApp(LiveCharts, { props: { instrument: { dataNew } }, plugins: [pinia] });
  await useInstrumentStore(pinia).setInstrument(measuring);
  let time = Date.now();
  expect(view.find('.not-streaming').exists()).toBe(true);

  await receive({ AhrsDataV2: buildAhrs({ time: time++, heading: 10 }) });
  expect(view.find('.not-streaming').exists()).toBe(false);
  await receive({ AhrsDataV2: buildAhrs({ time: time++, heading: 20 }) });
  expect(linesOf('Heading')).toEqual([[10, 20]]);
  await receive({
    InsDataV2: buildIns({ time: time++, heading: 30 }),
    AhrsDataV2: buildAhrs({ time: time++, heading: 40 }),
    BottomTrackData: buildBottomTrack({ time: time++, velocity: [1, null, 3] }),
  });
  expect(linesOf('Heading')).toEqual([[10, 20, 30]]);
  await receive({ BottomTrackData: buildBottomTrack({ time: time++, velocity: [1, null, 3] }) });
  expect(linesOf('BottomTrack')).toEqual([
    [1, 1],
    [NaN, NaN],
    [3, 3],
  ]);
  expect(view.text()).toContain('Y not valid');
  const angles = kit.charts
    .flatMap(({ series }) => series as LineSeries[])
    .filter(({ options }) => options.isAngle);
  expect(angles.map(({ options }) => options.name)).toEqual(['Heading', 'Pitch', 'Roll']);

  await view.find('.select-multi').trigger('click');
  [...document.querySelectorAll<HTMLElement>('.q-menu .q-item')]
    .find((item) => item.textContent === 'Heading')!
    .click();
  await receive({ InsDataV2: buildIns({ time, heading: 50 }) });
  expect(linesOf('Heading')).toEqual([[10, 20, 30]]);
});

it('shows a failed IMU as a gap, not as zeros', async () => {
  const pinia = createPinia();
  const view = mountInApp(LiveCharts, { props: { instrument: { dataNew } }, plugins: [pinia] });
  await useInstrumentStore(pinia).setInstrument(measuring);
  const time = Date.now();
  await receive({ ImuData: buildImu({ time }) });
  await receive({ ImuData: buildImu({ time: time + 10, status: { isValid: false } }) });
  for (const option of ['Accelerometer', 'Gyro']) {
    expect(linesOf(option).map((line) => line.map(Number.isNaN))).toEqual(Array(3).fill([false, true]));
  }
  expect(view.text()).toContain('Not valid');
});

it('shows why it is empty during a spectrum', async () => {
  const view = mountInApp(LiveCharts, { props: { instrument: { dataNew } } });
  dataNew.addData(recordFromBytes('SpectrumDataV3', buildSpectrum({ time: Date.now() })));
  vi.advanceTimersByTime(50);
  await nextTick();
  expect(view.find('.not-streaming').text()).toBe('No chart data in stream during diagnostics');
});

it('continues after a damaged record with a future time, and after the clock was set back', async () => {
  const pinia = createPinia();
  mountInApp(LiveCharts, { props: { instrument: { dataNew } }, plugins: [pinia] });
  await useInstrumentStore(pinia).setInstrument(measuring);
  const start = Date.now();
  const ahrs = (seconds: number, heading: number) => buildAhrs({ time: start + seconds * 1000, heading });
  await receive({ AhrsDataV2: ahrs(0, 10) }); // the choice of charts depends on the records that have arrived
  await receive({ AhrsDataV2: withWrongDataChecksum(ahrs(1e6, 99)) });
  await receive({ AhrsDataV2: ahrs(0.5, 20) });
  expect(linesOf('Heading')).toEqual([[10, 20]]);

  await receive({ AhrsDataV2: ahrs(-60, 30) });
  await receive({ AhrsDataV2: ahrs(-59.9, 40) });
  expect(linesOf('Heading')).toEqual([[30, 40]]);
  dataNew.addData(recordFromBytes('AhrsDataV2', ahrs(-59.8, 50)));
  await receive({ AhrsDataV2: ahrs(-120, 60) }); // in the middle of a batch
  expect(linesOf('Heading')).toEqual([[60]]);
});

it('shows the kept data of a file that was played to its end', async () => {
  const pinia = createPinia();
  await useInstrumentStore(pinia).setInstrument(measuring);
  const time = Date.now();
  const headings = [10, 20].map((heading, index) => buildAhrs({ time: time + index * 100, heading }));
  for (const bytes of headings) dataNew.addData(recordFromBytes('AhrsDataV2', bytes));
  isStreaming.value = false;
  dataNew.end();

  const view = mountInApp(LiveCharts, { props: { instrument: measuring }, plugins: [pinia] });
  await nextTick();
  expect(linesOf('Heading')).toEqual([[10, 20]]);
  expect(view.findAll('.history-chart .chart').filter((chart) => chart.isVisible())).toHaveLength(3);
});

it('ends with the moment of the pause if it is opened during one', async () => {
  const pinia = createPinia();
  await useInstrumentStore(pinia).setInstrument(measuring);
  const time = Date.now();
  dataNew.addData(recordFromBytes('AhrsDataV2', buildAhrs({ time, heading: 10 })));
  dataNew.togglePause();
  dataNew.addData(recordFromBytes('AhrsDataV2', buildAhrs({ time: time + 100, heading: 20 })));
  mountInApp(LiveCharts, { props: { instrument: measuring }, plugins: [pinia] });
  await nextTick();
  expect(linesOf('Heading')).toEqual([[10]]);
  dataNew.togglePause();
  await receive({ AhrsDataV2: buildAhrs({ time: time + 200, heading: 30 }) });
  expect(linesOf('Heading')).toEqual([[10, 20, 30]]);
});
