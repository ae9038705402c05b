// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { effectScope, nextTick, type EffectScope } from 'vue';
import { followSettingRules } from './follow-setting-rules';
import { useSetupStore, type SetupStore } from './setup-store';

/**
 * Both variables are replaced before each test, so neither settings nor watchers carry over.
 */
let setup: SetupStore;
let scope: EffectScope;

beforeEach(() => {
  setActivePinia(createPinia());
  setup = useSetupStore();
  // Collects the watchers that the rules create. Stopping the scope after a test ends them
  // together.
  scope = effectScope();
});
afterEach(() => scope.stop());

type ConfigurationForm = SetupStore['configuration'];

/** Fills the form, shows the tab, and changes a setting there. */
async function change(
  filled: Partial<ConfigurationForm>,
  changes: Partial<ConfigurationForm>,
  { isFirmware5 = true } = {},
): Promise<ConfigurationForm> {
  const { mission, configuration } = setup;
  // Filled before the rules are followed, so these values are a starting state and not a change
  // that a rule reacts to.
  Object.assign(configuration, filled);
  // The stub gives the same answer for every path, which is enough to switch between firmware 5
  // and older firmware.
  scope.run(() =>
    followSettingRules('configuration', { mission, configuration, hasParameter: () => isFirmware5 }),
  );
  Object.assign(configuration, changes);
  // Vue batches watchers by default, so the expectations have to wait for a tick.
  await nextTick();
  return configuration;
}

const withWaterTrack = { wtEnable: true, useWtInIns: true } as const;
const withoutWaterTrack = { wtEnable: false, useWtInIns: false } as const;

// Each row holds the starting state, the change and the expected part of the result. The last row
// starts with a combination the rules would not produce and changes only `led`: water track stays
// on, because rules respond to changes in what they follow and do not repair a state they find.
test.each<[Partial<ConfigurationForm>, Partial<ConfigurationForm>, Partial<ConfigurationForm>]>([
  [{ ...withWaterTrack, btMode: 'Auto' }, { btMode: 'Crawler' }, withoutWaterTrack],
  [withWaterTrack, { btDataStream: 'Off' }, withoutWaterTrack],
  [withWaterTrack, { wtEnable: false }, withoutWaterTrack],
  [{ instrumentMode: 'Sensors' }, { instrumentMode: 'Navigation' }, { insFormEnable: true }],
  [{ fastPressureEnable: true }, { fastPressureEnable: false }, { fastPressureDataStream: 'Off' }],
  [{}, { btBandwidthEnable: true }, { btBandwidth: 6.25 }],
  [{ ...withWaterTrack, btMode: 'Crawler', btDataStream: 'Off' }, { led: true }, withWaterTrack],
])('over %o, %o leads to %o', async (filled, changes, expected) => {
  expect(await change(filled, changes)).toMatchObject(expected);
});

test.each([
  [true, 'Auto', 'Narrowband'],
  [true, 'Crawler', 'Narrowband'], // the card asks the user
  [false, 'Fast acquisition', 'Narrowband'],
  [false, 'Auto', 'Broadband'],
] as const)(
  'on firmware 5 (%s), the mode %s leaves narrowband as %s',
  async (isFirmware5, btMode, expected) => {
    // Assigning the readable text sets the flag and the percentage together, so the start is
    // consistent.
    const filled = { btMode: 'Normal', btBandwidthReadable: 'Narrowband' } as const;
    expect((await change(filled, { btMode }, { isFirmware5 })).btBandwidthReadable).toBe(expected);
  },
);

test('the declination follows the position, and the sound speed is 1500 m/s only if it is unknown', async () => {
  const { mission } = setup;
  scope.run(() => followSettingRules('mission'));
  mission.initialLatitude.value = 59.9;
  await nextTick();
  // With only the latitude known, the longitude is still 9999 and the declination keeps its
  // initial 0.
  expect(mission.declination.value).toBe(0);
  mission.initialLongitude.value = 10.7;
  await nextTick();
  expect(mission.declination.value).not.toBe(0);

  mission.measuredSoundSpeed = true;
  await nextTick();
  expect(mission.soundSpeed.value).toBe(0);
  mission.measuredSoundSpeed = false;
  await nextTick();
  // The rule finds the 0 it wrote itself and replaces it with 1500.
  expect(mission.soundSpeed.value).toBe(1500);

  mission.measuredSoundSpeed = true;
  await nextTick();
  mission.measuredSoundSpeed = false;
  // Both assignments happen before the tick, so the rule sees 1480 instead of 0 and leaves it
  // alone.
  mission.soundSpeed.value = 1480; // as when both are read from the instrument
  await nextTick();
  expect(mission.soundSpeed.value).toBe(1480);
});
