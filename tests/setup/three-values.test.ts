// @vitest-environment happy-dom
// What the form shows, what the instrument uses, and what it has saved.
import { afterEach, beforeEach, expect, test } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { followSettingRules } from '../../src/app';
import { createInstrumentCommands } from '../../src/device';
import { inFastTime } from '../device/application';
import { openSetup, type OpenSetup } from './setup-connection';

let open: OpenSetup;
let setup: OpenSetup['setup'];

beforeEach(async () => {
  open = await openSetup();
  ({ setup } = open);
});
afterEach(() => open.stop());

const isChanged = () => open.synchronizer.hasUnsavedSetupChanges.value;
const keywords = () => open.takeCommands().map((line) => line.split(',')[0]);
const refuseSave = () => open.simulator.faults.reply({ command: 'SAVE', answer: 'ERROR', times: 1 });
const retry = () => inFastTime(open.synchronizer.configuration.getDeviceValues());

function reopenPage(): void {
  setup.closePage();
  setup.openPage();
}

/** Until the measurement has ended, and the settings are being read. */
async function stopMeasurement() {
  await inFastTime(open.store.start());
  open.takeCommands();
  const stopped = open.store.stop();
  while (!open.simulator.commands.includes('GETMISSION')) await inFastTime(Promise.resolve());
  expect(open.store.isStreaming).toBe(false);
  return { stopped };
}

test('while the settings are read after a measurement, the forms are locked and a Set waits', async () => {
  const { stopped } = await stopMeasurement();
  expect([setup.isBusyElsewhere, setup.mission.disabled, setup.communication.disabled]).toEqual([
    true,
    true,
    true,
  ]);
  setup.mission.salinity.value = 30;
  const setting = open.synchronizer.setChangedSetupForms('mission');
  expect(await inFastTime(Promise.all([stopped, setting]))).toEqual([true, { success: true }]);
  expect(open.valuesOf('MISSION', 'SA')).toEqual({ inUse: [30], saved: [30] });
  expect([setup.mission.salinity.value, isChanged(), setup.mission.disabled]).toEqual([30, false, false]);
  expect(keywords().slice(-2)).toEqual(['SETMISSION', 'SAVE']);
});

test('what the instrument has changed brings no other changes with it, also while its tab is open', async () => {
  const scope = effectScope();
  scope.run(() => followSettingRules('mission'));
  const { instrument } = open.store;
  await inFastTime(instrument!.sendWrittenLine('SETMISSION,LAT=59.9,LONG=10.7,DECL=12\r\n'));
  await inFastTime(open.store.readChangedSettings());
  await nextTick();
  expect([setup.mission.initialLatitude.value, setup.mission.declination.value]).toEqual([59.9, 12]);
  setup.mission.initialLatitude.value = 60;
  await nextTick();
  expect(setup.mission.declination.value).not.toBe(12);
  scope.stop();
});

test('defaults that are asked for meanwhile wait as well, and then show what was read after them', async () => {
  setup.mission.salinity.value = 30;
  await open.set();
  const { stopped } = await stopMeasurement();
  await inFastTime(Promise.all([stopped, open.synchronizer.mission.setDefaults()]));
  const sent = keywords();
  expect(sent.filter((keyword) => keyword === 'GETMISSION')).toHaveLength(2);
  expect(sent.indexOf('SETDEFAULT')).toBeGreaterThan(sent.indexOf('GETCLOCKSTR'));
  expect([setup.mission.salinity.value, isChanged()]).toEqual([35, false]);
});

const modeCases = (['mission', 'configuration', 'communication'] as const).flatMap((tab) => [
  { tab, typed: undefined, left: [5, 0.2] },
  { tab, typed: 30, left: [30, 0.2] },
]);
test.each(modeCases)(
  'range and blanking distance follow the bottom-track mode unless typed ($tab, $typed m)',
  async ({ tab, typed, left }) => {
    setup.configuration.btMode = 'Crawler';
    setup.configuration.imuDataStream = 'Off';
    if (typed) setup.mission.range.value = typed;
    expect(await open.set(tab)).toEqual({ success: true });
    const { range, blankingDistance } = setup.mission;
    expect([range.value, blankingDistance.value, isChanged()]).toEqual([...left, false]);
    expect(open.valuesOf('MISSION', 'RANGE', 'BD')).toEqual({ inUse: left, saved: left });
    expect(open.takeCommands().at(-1)).toBe('SAVE,MISSION,CONFIG');
  },
);

test('what followed the mode but was not saved is saved by the next Set, of a later visit as well', async () => {
  setup.configuration.btMode = 'Crawler';
  refuseSave();
  await open.set('configuration');
  expect(open.valuesOf('MISSION', 'RANGE')).toEqual({ inUse: [5], saved: [50] });
  reopenPage();
  expect([setup.mission.range.value, isChanged()]).toEqual([5, true]);
  await open.set('configuration');
  expect(open.valuesOf('MISSION', 'RANGE', 'BD')).toEqual({ inUse: [5, 0.2], saved: [5, 0.2] });
  expect(isChanged()).toBe(false);
});

test('a mission that is refused after a new mode is shown as it is, and the typed range stays to be sent', async () => {
  setup.configuration.btMode = 'Crawler';
  setup.mission.range.value = 30;
  open.simulator.faults.reply({ command: 'SETMISSION', answer: 'ERROR', times: 1 });
  expect(await open.set('configuration')).toMatchObject({ failedTab: 'mission' });
  const { range, blankingDistance } = setup.mission;
  expect([range.value, blankingDistance.value, isChanged()]).toEqual([30, 0.2, true]);
  await open.set('configuration');
  expect(open.valuesOf('MISSION', 'RANGE', 'BD')).toEqual({ inUse: [30, 0.2], saved: [30, 0.2] });
});

test('while nobody knows what a new mode has changed, the mission is locked', async () => {
  setup.configuration.btMode = 'Crawler';
  open.simulator.faults.reply({ command: 'GETMISSION', answer: 'ERROR' });
  await open.set('configuration');
  expect([setup.isUnreadable('mission'), setup.isUnreadable('imu')]).toEqual([true, false]);
  open.simulator.faults.clear();
  await inFastTime(open.synchronizer.mission.getDeviceValues());
  expect([setup.isUnreadable('mission'), setup.mission.range.value, isChanged()]).toEqual([false, 5, true]);
});

test('the interleave ratio of the current profile is sent and saved at once, and other edits stay', async () => {
  open.simulator.talvane.settings.preset('TRIG', { CP: 0 });
  await retry();
  open.takeCommands();
  setup.configuration.triggerSource = 'External edges';
  const send = () => inFastTime(open.synchronizer.configuration.setCurrentProfileInterval(5));
  expect(await send()).toBe('success');
  expect(open.takeCommands()).toEqual(['SETTRIG,CP=5', 'SAVE,CONFIG']);
  expect(open.valuesOf('TRIG', 'CP', 'SRC')).toEqual({ inUse: [5, 'INTERNAL'], saved: [5, 'INTERNAL'] });
  const { currentProfileInterval, triggerSource } = setup.configuration;
  expect([currentProfileInterval.value, triggerSource, isChanged()]).toEqual([5, 'External edges', true]);
  setup.configuration.triggerSource = 'Internal';
  expect(isChanged()).toBe(false);
});

test('a ratio that was refused leaves the form alone; one that was not saved is saved by the next Set', async () => {
  open.simulator.talvane.settings.preset('TRIG', { CP: 0 });
  await retry();
  const { currentProfileInterval } = setup.configuration;
  const send = () => inFastTime(open.synchronizer.configuration.setCurrentProfileInterval(5));
  open.simulator.faults.reply({ command: 'SETTRIG', answer: 'ERROR', times: 1 });
  expect(await send()).toBe('command-error');
  expect([currentProfileInterval.value, isChanged()]).toEqual([0, false]);

  refuseSave();
  expect(await send()).toBe('command-error');
  expect([currentProfileInterval.value, isChanged()]).toEqual([5, true]);
  await open.set('configuration');
  expect(open.valuesOf('TRIG', 'CP')).toEqual({ inUse: [5], saved: [5] });
  expect(isChanged()).toBe(false);
});

test('after a failed SAVE and a restart, only what reads as it was sent still counts as changed', async () => {
  setup.configuration.frequencyIns.value = 50;
  refuseSave();
  await open.set('configuration');
  await retry();
  expect([setup.configuration.frequencyIns.value, isChanged()]).toEqual([50, true]);
  open.restart();
  await retry();
  expect([setup.configuration.frequencyIns.value, isChanged()]).toEqual([10, false]);

  setup.configuration.frequencyIns.value = 50;
  open.simulator.faults.reply({ command: 'SAVE', silentAfterBytes: 0, times: 1 }); // it is obeyed all the same
  await open.set('configuration');
  open.restart();
  await retry();
  expect([setup.configuration.frequencyIns.value, isChanged()]).toEqual([50, true]);
});

test('a command that got no answer counts as unsaved until it is sent again', async () => {
  setup.configuration.frequencyIns.value = 50;
  open.simulator.faults.reply({ command: 'SETNAV', silentAfterBytes: 0, times: 1 }); // it is obeyed all the same
  expect(await open.set('configuration')).toMatchObject({ failure: 'command-error' });
  reopenPage();
  expect([setup.configuration.frequencyIns.value, isChanged()]).toEqual([50, true]);
  await open.set('configuration');
  expect(open.valuesOf('NAV', 'FREQ')).toEqual({ inUse: [50], saved: [50] });
  expect(isChanged()).toBe(false);
});

test('what a restart in the middle of a Set has undone stays in the open page, to be sent again', async () => {
  setup.mission.salinity.value = 30;
  setup.configuration.frequencyIns.value = 50;
  open.simulator.faults.reply({ command: 'SETNAV', cutAfterBytes: 0 });
  await open.set('configuration');
  open.restart();
  open.simulator.faults.clear();
  await inFastTime(open.connection.connect('network'));
  await nextTick();
  expect(open.valuesOf('MISSION', 'SA').inUse).toEqual([35]);
  expect([setup.mission.salinity.value, isChanged()]).toEqual([30, true]);
  expect(await open.set('configuration')).toEqual({ success: true });
  expect(open.valuesOf('MISSION', 'SA')).toEqual({ inUse: [30], saved: [30] });
  reopenPage();
  expect([setup.mission.salinity.value, setup.configuration.frequencyIns.value]).toEqual([30, 50]);
});

test('a measurement saves what it starts with', async () => {
  setup.mission.salinity.value = 30;
  refuseSave();
  await open.set();
  expect(isChanged()).toBe(true);
  await inFastTime(open.store.start());
  await inFastTime(open.store.stop());
  expect(open.valuesOf('MISSION', 'SA')).toEqual({ inUse: [30], saved: [30] });
  expect(isChanged()).toBe(false);
});

test('a measurement that somebody else has started, while nobody was connected, has saved as well', async () => {
  setup.mission.salinity.value = 30;
  refuseSave();
  await open.set();
  await inFastTime(open.connection.disconnect());
  open.simulator.talvane.start('standard');
  await inFastTime(open.connection.connect('network'));
  expect(open.store.isStreaming).toBe(true);
  await inFastTime(open.store.stop());
  expect([setup.mission.salinity.value, isChanged()]).toEqual([30, false]);
});

test('what was saved is remembered without the password', async () => {
  open.simulator.talvane.settings.preset('ETH', { PASSWORD: 'old secret' });
  await retry();
  for (const line of ['SETETH,PASSWORD="new secret"\r\n', 'SETMISSION,SA=20\r\n']) {
    await inFastTime(open.instrument.sendWrittenLine(line));
  }
  const remembered = localStorage.getItem('talvaneSavedSettings');
  expect(remembered).toContain('"salinity":35');
  expect(remembered).not.toContain('secret');
});

test('a restart settles what was saved without an answer', async () => {
  setup.mission.salinity.value = 30;
  open.simulator.faults.reply({ command: 'SAVE', silentAfterBytes: 0, times: 1 }); // it is obeyed all the same
  await open.set();
  expect(isChanged()).toBe(true);
  await inFastTime(createInstrumentCommands().reboot());
  expect([setup.mission.salinity.value, isChanged()]).toEqual([30, false]);
});

test('what another page sets shows in the forms at once, and as changed until that page has saved it', async () => {
  setup.mission.salinity.value = 30;
  await inFastTime(open.instrument.setMission({ initialLatitude: 60 }));
  const { initialLatitude, salinity } = setup.mission;
  expect([initialLatitude.value, salinity.value]).toEqual([60, 30]);
  salinity.value = 35;
  expect(isChanged()).toBe(true);
  await inFastTime(open.instrument.saveSettings({ mission: true }));
  expect(isChanged()).toBe(false);
});

test('what was typed in the command line counts as changed until it is saved, there or here', async () => {
  const { instrument, connection } = open;
  for (const line of ['SETMISSION,SA=20', 'SETBT,PL=-5', 'save,config', 'GETBT,PL', 'SETMISSION,LAT=60']) {
    await inFastTime(instrument.sendWrittenLine(`${connection.device.formatNMEAString(line)}\r\n`));
  }
  await inFastTime(open.store.refreshInstrument());
  expect([setup.mission.salinity.value, setup.configuration.powerLevelDVL.value]).toEqual([20, -5]);
  expect(open.synchronizer.configuration.getChangedCommandKeys()).toEqual([]);
  expect(isChanged()).toBe(true);
  await open.set();
  expect(open.valuesOf('MISSION', 'SA')).toEqual({ inUse: [20], saved: [20] });
  expect(isChanged()).toBe(false);
});

test('a typed setting that could not be read again is not in sync, until a retry has read it', async () => {
  await inFastTime(open.instrument.sendWrittenLine('SETMISSION,SA=20\r\n'));
  open.simulator.faults.reply({ command: 'ID', answer: '', times: 3 });
  await expect(inFastTime(open.store.readChangedSettings())).rejects.toThrow();
  expect([open.synchronizer.mission.hasUnreadSettings(), isChanged()]).toEqual([true, false]);
  await retry();
  expect([open.synchronizer.mission.hasUnreadSettings(), setup.mission.salinity.value]).toEqual([false, 20]);
});

test('settings that could not be read again after a measurement are not in sync, until a retry has read them', async () => {
  await inFastTime(open.store.start());
  open.simulator.faults.reply({ command: 'ID', answer: '' });
  await inFastTime(open.store.stop());
  expect(open.notices.at(-1)).toBe('The measurement has stopped, but the settings could not be read again');
  expect([open.synchronizer.mission.hasUnreadSettings(), isChanged()]).toEqual([true, false]);
  open.simulator.faults.clear();
  await retry();
  expect(open.synchronizer.mission.hasUnreadSettings()).toBe(false);
});

test('what a script sets right after its measurement is not saved by that', async () => {
  await inFastTime(open.instrument.runScript('START\nSTOP\nSETMISSION,SA=20'));
  await inFastTime(new Promise((resolve) => setTimeout(resolve, 5000)));
  await inFastTime(open.store.readChangedSettings());
  expect(open.valuesOf('MISSION', 'SA')).toEqual({ inUse: [20], saved: [35] });
  expect([setup.mission.salinity.value, isChanged()]).toEqual([20, true]);
});
