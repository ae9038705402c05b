// @vitest-environment happy-dom
import type { VueWrapper } from '@vue/test-utils';
import { createPinia, setActivePinia, type Pinia } from 'pinia';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { nextTick, reactive, type Component } from 'vue';
import { mountInApp } from '../../../../tests/ui/mount';
import {
  settingsKeys,
  settingsTables,
  useAppStore,
  useSetupStore,
  type Setting,
  type SetupStore,
} from '../../../app';
import { FIRMWARE_5 } from '../../../device';
import AddressField from '../communication/AddressField.vue';
import CommunicationSetup from '../communication/CommunicationSetup.vue';
import ConfigurationSetup from '../ConfigurationSetup.vue';
import MissionSetup from '../mission/MissionSetup.vue';
import { NumberField, SelectField, SetupCard, SwitchBox, SwitchField } from '../fields';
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

test('crawler mode offers to correct bandwidth and velocity', async () => {
  const { configuration } = setup;
  configuration.btBandwidthReadable = 'Narrowband';
  configuration.btMode = 'Crawler';
  show(BtConfig);
  await press('Bandwidth is not available in CRAWLER mode');
  await press('Set bandwidth to Broadband');
  await press('Velocity range exceeds the mode limit');
  await press('Set range to 0.05-0.4 m/s');
  expect([configuration.btBandwidth, configuration.btMaxVelocity.value]).toEqual([25, 0.4]);
});

test('a field with an error stays enabled and visible even if other settings would disable or hide it', async () => {
  const { powerLevelDVL, frequencyIns } = setup.configuration;
  Object.assign(setup.configuration, { instrumentMode: 'Navigation', insFormEnable: true });
  show(BtConfig, NavConfig);
  const find = (label: string) => document.querySelector<HTMLInputElement>(`input[aria-label="${label}"]`);
  const areUsable = () =>
    ['Power level', 'INS data frequency'].map((label) => find(label)?.disabled === false);

  powerLevelDVL.value = -50;
  frequencyIns.value = null;
  Object.assign(setup.configuration, {
    powerLevelDVLMax: true,
    instrumentMode: 'Sensors',
    insFormEnable: false,
  });
  await nextTick();
  expect(areUsable()).toEqual([true, true]);

  find('Power level')!.focus();
  powerLevelDVL.value = -5;
  frequencyIns.value = 10;
  await nextTick();
  expect(areUsable()).toEqual([true, false]);
  find('Power level')!.blur();
  await vi.waitFor(() => expect(areUsable()).toEqual([false, false]));
});

test('an invalid address can be corrected with DHCP too, since it is sent anyway', async () => {
  const { communication } = setup;
  const props = { setting: 'communication.ip', name: 'ip', info: '' };
  mounted.push(mountInApp(AddressField, { props, plugins: [pinia] }));
  const isUsable = async (ip: string) => {
    communication.ip = ip;
    await nextTick();
    return !document.querySelector<HTMLInputElement>('input[aria-label="Ip address"]')!.disabled;
  };
  communication.ipMethod = 'DHCP';
  expect([await isUsable('10.0.0.25'), await isUsable('10.0.0.256'), await isUsable('')]).toEqual([
    false,
    true,
    false,
  ]);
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

async function findOffers(): Promise<string> {
  await press('Trigger frequency exceeds the range limit');
  await vi.waitFor(() => expect(document.querySelector('.q-menu')).not.toBeNull());
  return document.querySelector('.q-menu')!.textContent;
}

test.each([
  { card: TriggerConfig, offer: 'Keep range, max frequency to 5.5 Hz' },
  { card: MissionConfig, offer: 'Keep new range, max frequency to 5.5 Hz' },
])('for a frequency that no range allows, the only offer is: $offer', async ({ card, offer }) => {
  setup.mission.range.value = 20;
  setup.configuration.internalFrequency.value = 9;
  show(card);
  expect(await findOffers()).toMatch(new RegExp(`20 m.${offer}$`));
});

test.each([
  { card: TriggerConfig, typed: () => setup.configuration.internalFrequency, value: 5, previous: '4 Hz' },
  { card: MissionConfig, typed: () => setup.mission.range, value: 40, previous: '30 m' },
])(
  'a conflict offers the previous $previous only if this solves it',
  async ({ card, typed, value, previous }) => {
    setup.mission.range.value = 30;
    setup.configuration.internalFrequency.value = 4;
    show(card);
    typed().value = value;
    expect(await findOffers()).toMatch(new RegExp(`Revert to previous .* of ${previous}`));

    mounted.pop()!.unmount(); // the user looks at another tab
    show(card);
    expect(await findOffers()).not.toContain('Revert');
  },
);

/** Mounts every tab, for an instrument with all features. */
async function showAllCards(): Promise<VueWrapper[]> {
  useAppStore().showAdvanced = true;
  const hardware = { boardDigitalRevision: 'D-0', boardAnalogRevision: 'D-0' };
  instrument.store.instrument = { config: { hardware } };
  Object.assign(setup.configuration, { instrumentMode: 'Navigation', insFormEnable: true, useWtInIns: true });
  const tabs = [MissionSetup, ConfigurationSetup, CommunicationSetup].map((tab) =>
    mountInApp(tab, { props: { setChangedSetupForms: () => {} }, plugins: [pinia] }),
  );
  mounted.push(...tabs);
  await nextTick();
  return tabs;
}

test('every command that "Set" can send has a card', async () => {
  const tabs = await showAllCards();
  const shown = tabs.flatMap((tab) =>
    tab.findAllComponents(SetupCard).flatMap((card) => card.props().commands),
  );
  expect([...shown].sort()).toEqual([...settingsKeys, 'clock'].sort());
});

const fieldKinds: Component[] = [AddressField, NumberField, SelectField, SwitchField, SwitchBox];

test('every setting that "Set" can send has a field, with these exceptions', async () => {
  const tabs = await showAllCards();
  const shown = tabs.flatMap((tab) =>
    fieldKinds.flatMap((kind) =>
      tab.findAllComponents(kind).map((field) => (field.props() as { setting: string }).setting),
    ),
  );
  const sent = Object.entries(settingsTables).flatMap(([tab, table]) =>
    Object.entries<Setting>(table).flatMap(([name, { parameters }]) =>
      parameters.some(({ toWire }) => toWire) ? [`${tab}.${name}`] : [],
    ),
  );
  expect(sent.filter((setting) => !shown.includes(setting))).toEqual([
    'configuration.btBandwidthEnable', // both follow from `btBandwidthReadable`
    'configuration.btBandwidth',
    'configuration.ahrsType', // is sent as it was read
  ]);
});
