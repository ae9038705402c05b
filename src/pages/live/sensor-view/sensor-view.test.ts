// @vitest-environment happy-dom
import { createPinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { h, nextTick } from 'vue';
import { buildAhrs, buildImu, withWrongDataChecksum } from '../../../../tests/instrument/records';
import { batchOf } from '../../../../tests/live/card-data';
import { mountInApp } from '../../../../tests/ui/mount';
import type { ModelViewer } from '../../../charts';
import { useInstrumentStore } from '../../../device';
import { ahrsView } from '../ahrs/ahrs-view';
import ImuSensorCard from '../cards/ImuSensorCard.vue';
import { sensorTabs } from '../sensors/sensor-views';
import ModelView from './ModelView.vue';
import type { SensorView } from './sensor-view';

const viewer = {
  initScene: vi.fn(),
  loadFromFile: vi.fn(),
  start: vi.fn(),
  dispose: vi.fn(),
  rotate: vi.fn(),
  setQuaternion: vi.fn(),
} satisfies Partial<ModelViewer>;
vi.mock('../../../charts', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  // The mock is hoisted above the imports, but `viewer` is read only when a component calls this
  // function, by which time it is initialized.
  createModelViewer: () => viewer,
}));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  // All tests share one `viewer`, so without this, calls from earlier tests would break the checks
  // for a single call.
  vi.clearAllMocks();
});

it('rotates the instrument by the newest complete and undamaged attitude', () => {
  const turn = (...records: Uint8Array[]) =>
    ahrsView.model!.turn(viewer as Partial<ModelViewer> as ModelViewer, batchOf('AhrsDataV2', ...records), 0);
  // The last record is damaged and the first is outdated, so the middle one with heading 90 must
  // be chosen.
  turn(
    buildAhrs({ heading: 10 }),
    buildAhrs({ roll: 0, pitch: 0, heading: 90 }),
    withWrongDataChecksum(buildAhrs({})),
  );
  expect(viewer.setQuaternion).toHaveBeenCalledOnce();
  const [x, y, z, w] = viewer.setQuaternion.mock.calls[0];
  // A heading of 90° becomes a turn of -90° about the model's y axis: sin(-45°) = -0.7071 and
  // cos(-45°) = 0.7071.
  expect([x, y, z, w].map((value) => Number(value.toFixed(4)))).toEqual([0, -0.7071, 0, 0.7071]);
  turn(buildAhrs({ heading: NaN }));
  // The count is still one, so an incomplete attitude leaves the model as it was.
  expect(viewer.setQuaternion).toHaveBeenCalledOnce();
});

it('initially shows the attitude of its card: during a pause, no other one arrives', () => {
  const batch = batchOf('AhrsDataV2', buildAhrs({ heading: 90 }));
  mountInApp(ModelView, { props: { model: ahrsView.model, batch }, plugins: [createPinia()] });
  expect(viewer.setQuaternion).toHaveBeenCalledOnce();
});

it('hides the model while no data arrives, and then shows it with its last rotation', async () => {
  const model = (sensorTabs[0].contentProps!.view as SensorView).cardModel!;
  const card = mountInApp(ImuSensorCard, {
    props: { imu: batchOf('ImuData', buildImu({})) },
    slots: { default: () => h(ModelView, { model }) },
    plugins: [createPinia()],
  });
  const gear = card.get('.model-view');
  await card.setProps({ isReceivingData: false });
  expect(gear.isVisible()).toBe(false);
  await card.setProps({ isReceivingData: true });
  expect(gear.isVisible()).toBe(true);
  // One scene and no disposal show that the viewer outlived the hiding, and with it the rotation.
  expect(viewer.initScene).toHaveBeenCalledOnce();
  expect(viewer.dispose).not.toHaveBeenCalled();
});

it('rotates the model by its rates for the time between two batches, but not for a pause or a gap', async () => {
  const pinia = createPinia();
  const model = (sensorTabs[0].contentProps!.view as SensorView).cardModel!;
  const view = mountInApp(ModelView, { props: { model }, plugins: [pinia] });
  const turnAfter = async (milliseconds: number) => {
    vi.advanceTimersByTime(milliseconds);
    await view.setProps({ batch: batchOf('ImuData', buildImu({ gyro: { x: 1, y: 2, z: 3 } })) });
    const { x, y, z } = viewer.rotate.mock.lastCall![0];
    // With 0 seconds, y is -3 * 0 = -0, which `toEqual` distinguishes from 0. Adding 0 removes the
    // sign.
    return [x, y, z].map((angle) => Number(angle.toFixed(3)) + 0);
  };
  // The first batch has no predecessor, so the 100 ms before it don't count.
  expect(await turnAfter(100)).toEqual([0, 0, 0]);
  // 50 ms at the rates 1, 2 and 3 give x = 1 * 0.05, y = -3 * 0.05 and z = 2 * 0.05.
  expect(await turnAfter(50)).toEqual([0.05, -0.15, 0.1]);
  expect(await turnAfter(20_000)).toEqual([0, 0, 0]);
  const instrumentStore = useInstrumentStore(pinia);
  instrumentStore.isPaused = true;
  // Vue batches the changes of one tick, so a watcher could miss a pause that began and ended
  // within it.
  await nextTick();
  vi.advanceTimersByTime(60_000);
  instrumentStore.isPaused = false;
  // Only 50 ms have passed since the pause ended, but its first batch still serves as a new
  // starting point.
  expect(await turnAfter(50)).toEqual([0, 0, 0]);
  expect(await turnAfter(50)).toEqual([0.05, -0.15, 0.1]);
});
