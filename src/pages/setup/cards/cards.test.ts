// @vitest-environment happy-dom
import type { VueWrapper } from '@vue/test-utils';
import { createPinia, setActivePinia, type Pinia } from 'pinia';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { nextTick, reactive, type Component } from 'vue';
import { mountInApp } from '../../../../tests/ui/mount';
import { useSetupStore, type SetupStore } from '../../../app';
import { FIRMWARE_5, FIRMWARE_ADCP } from '../../../device';
import BtConfig from './BtConfig.vue';
import MissionConfig from './MissionConfig.vue';
import NavConfig from './NavConfig.vue';
import TriggerConfig from './TriggerConfig.vue';

const instrument = vi.hoisted(() => ({ store: {} as Record<string, unknown> }));
vi.mock('../../../device', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  useInstrumentStore: () => instrument.store,
}));

let pinia: Pinia;
let setup: SetupStore;
let mounted: VueWrapper[];

beforeEach(() => {
  instrument.store = reactive({ fwVersion: FIRMWARE_5, isStreaming: false });
  pinia = createPinia();
  setActivePinia(pinia);
  setup = useSetupStore();
  mounted = [];
});
afterEach(() => mounted.forEach((card) => card.unmount()));

const show = (...cards: Component[]) =>
  mounted.push(...cards.map((card) => mountInApp(card, { plugins: [pinia] })));

async function press(label: string): Promise<void> {
  const find = () =>
    [...document.querySelectorAll('button')].find(
      (button) => button.getAttribute('aria-label') === label || button.textContent.trim() === label,
    );
  await vi.waitFor(() => expect(find()).toBeDefined());
  find()!.click();
  await nextTick();
}

test('crawler mode ends the use of water track, and offers to correct bandwidth and velocity', async () => {
  const { configuration } = setup;
  configuration.useWtInIns = true;
  configuration.btBandwidthReadable = 'Narrowband';
  show(BtConfig, NavConfig);

  configuration.btMode = 'Crawler';
  await nextTick();
  expect([configuration.wtEnable, configuration.useWtInIns]).toEqual([false, false]);
  expect(configuration.btBandwidthReadable).toBe('Narrowband');

  await press('Bandwidth is not available in CRAWLER mode');
  await press('Set bandwidth to Broadband');
  await press('Velocity range exceeds the mode limit');
  await press('Set range to 0.05-0.4 m/s');
  expect([configuration.btBandwidth, configuration.btMaxVelocity.value]).toEqual([25, 0.4]);
});

test('older firmware has narrowband in fast acquisition only', async () => {
  instrument.store.fwVersion = FIRMWARE_ADCP;
  const { configuration } = setup;
  configuration.btBandwidthReadable = 'Narrowband';
  show(BtConfig);
  configuration.btMode = 'Auto';
  await nextTick();
  expect([configuration.btBandwidthEnable, configuration.btBandwidth]).toEqual([false, 25]);
});

test('a trigger frequency that the range does not allow can be kept with a shorter range', async () => {
  setup.mission.range.value = 30;
  setup.configuration.internalFrequency.value = 5;
  show(TriggerConfig);
  await press('Trigger frequency exceeds the range limit');
  await press('Keep new frequency, max range to 25 m');
  expect([setup.mission.range.value, setup.mission.formChanged]).toEqual([25, true]);
  expect(setup.configuration.internalFrequencyIsAboveRangeLimit).toBe(false);
});

test('the declination follows the position, and the sound speed is 1500 m/s only where none is known', async () => {
  const { mission } = setup;
  show(MissionConfig);
  mission.initialLatitude.value = 59.9;
  await nextTick();
  expect(mission.declination.value).toBe(0);
  mission.initialLongitude.value = 10.7;
  await nextTick();
  expect(mission.declination.value).not.toBe(0);

  mission.measuredSoundSpeed = true;
  await nextTick();
  expect(mission.soundSpeed.value).toBe(0);
  mission.measuredSoundSpeed = false;
  await nextTick();
  expect(mission.soundSpeed.value).toBe(1500);

  mission.measuredSoundSpeed = true;
  await nextTick();
  mission.measuredSoundSpeed = false;
  mission.soundSpeed.value = 1480; // as when both are read from the instrument
  await nextTick();
  expect(mission.soundSpeed.value).toBe(1480);
});
