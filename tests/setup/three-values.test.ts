// @vitest-environment happy-dom
// What the form shows, what the instrument uses, and what it has saved.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { followSettingRules } from '../../src/app';
import { createInstrumentCommands } from '../../src/device';
import { inFastTime } from '../device/application';
import { openSetup, type OpenSetup } from './setup-connection';

/**
 * Follows single settings through their three places by making commands fail, stay unanswered or
 * lose the connection at a chosen moment. `valuesOf` gives the instrument's side, in use and
 * saved, while the form fields and `isChanged` show what the application believes. A test usually
 * edits, injects a fault, calls "Set", and then restarts, reads again or reopens the page to see
 * which belief survives. Faults must be set before the command that they affect, and those without
 * `times` stay until they are cleared.
 */
let open: OpenSetup;
let setup: OpenSetup['setup'];

beforeEach(async () => {
  open = await openSetup();
  ({ setup } = open);
});
afterEach(() => open.stop());

const isChanged = () => open.synchronizer.hasUnsavedSetupChanges.value;
/**
 * Keeps the questions, because some tests check when settings are read and not only what is sent.
 */
const keywords = () => open.takeCommands().map((line) => line.split(',')[0]);
/**
 * Refuses only one SAVE: the settings are in use but not saved, and the next attempt succeeds.
 */
const refuseSave = () => open.simulator.faults.reply({ command: 'SAVE', answer: 'ERROR', times: 1 });
/**
 * Reads through the configuration tab, but several tests rely on it to bring the mission settings
 * up to date too.
 */
const retry = () => inFastTime(open.synchronizer.configuration.getDeviceValues());

/**
 * Drops edits that were not sent. What the form still shows afterwards comes from what is known
 * about the instrument.
 */
function reopenPage(): void {
  setup.closePage();
  setup.openPage();
}

/** Stops the measurement, and returns while the settings are being read. */
async function stopMeasurement() {
  await inFastTime(open.store.start());
  // Removes the commands of the start, so that a GETMISSION found below belongs to the reading
  // after the stop.
  open.takeCommands();
  const stopped = open.store.stop();
  // Advances in the smallest steps and stops as soon as the reading has begun. One longer wait
  // could let the reading finish, and there would be nothing left to test.
  while (!open.simulator.commands.includes('GETMISSION')) await inFastTime(Promise.resolve());
  expect(open.store.isStreaming).toBe(false);
  // The promise is wrapped in an object on purpose. An async function that returned it directly
  // would make its caller wait until the stop had finished.
  return { stopped };
}

test('while the settings are read after a measurement, the forms are locked and "Set" waits', async () => {
  const { stopped } = await stopMeasurement();
  expect([setup.isBusyElsewhere, setup.mission.disabled, setup.communication.disabled]).toEqual([
    true,
    true,
    true,
  ]);
  // The test writes to the store directly, past the locked form. The reading that is still running
  // must not overwrite this 30.
  setup.mission.salinity.value = 30;
  const setting = open.synchronizer.setChangedSetupForms('mission');
  expect(await inFastTime(Promise.all([stopped, setting]))).toEqual([true, { success: true }]);
  expect(open.valuesOf('MISSION', 'SA')).toEqual({ inUse: [30], saved: [30] });
  expect([setup.mission.salinity.value, isChanged(), setup.mission.disabled]).toEqual([30, false, false]);
  // Only the last two commands are compared, because the reading comes before them.
  expect(keywords().slice(-2)).toEqual(['SETMISSION', 'SAVE']);
});

test.each(['a disconnect', 'a lost connection'])(
  'after %s, an instrument that is measuring is not shown with the settings of the previous one',
  async (end) => {
    const { connection, store, simulator } = open;
    const shown = () => [setup.isFilled, setup.isUnreadable('clock')];
    await inFastTime(store.start());
    if (end === 'a disconnect') await inFastTime(connection.disconnect());
    else simulator.dropLinks();
    // Dropped links are not noticed at once, so this waits until the application knows about them.
    // Connecting earlier would test a different case.
    await inFastTime(vi.waitUntil(() => !store.isInstrumentConnected));
    await inFastTime(connection.connect('network'));
    // Empty forms, but no section is marked as unreadable: the settings were not requested in
    // vain, they just aren't read while the instrument measures.
    expect([store.isStreaming, ...shown()]).toEqual([true, false, false]);
    await inFastTime(store.stop());
    expect(shown()).toEqual([true, false]);
  },
);

test('after a lost connection, the last known settings stay visible while the instrument is measuring', async () => {
  const { connection, store, simulator } = open;
  await inFastTime(store.start());
  simulator.dropLinks();
  await inFastTime(vi.waitUntil(() => !store.isInstrumentConnected));
  // `reconnect` returns to the same connection, so the known settings remain. The test above uses
  // `connect`, which may lead to another instrument, and there the forms stay empty.
  await inFastTime(connection.reconnect());
  expect([store.isStreaming, setup.isFilled, setup.isUnreadable('clock')]).toEqual([true, true, false]);
});

test('settings that the instrument has changed do not cause further changes, even while their tab is open', async () => {
  const scope = effectScope();
  // The rules need an effect scope because no component is mounted here. They run for the tab
  // whose fields change below.
  scope.run(() => followSettingRules('mission'));
  const { instrument } = open.store;
  // Sets the position and the declination on the instrument, without going through the form.
  await inFastTime(instrument!.sendWrittenLine('SETMISSION,LAT=59.9,LONG=10.7,DECL=12\r\n'));
  await inFastTime(open.store.readChangedSettings());
  await nextTick();
  // The declination stays at the 12 that was read. If the arrival of the new position triggered
  // the rule, it would be calculated again and show up as an edit nobody made.
  expect([setup.mission.initialLatitude.value, setup.mission.declination.value]).toEqual([59.9, 12]);
  setup.mission.initialLatitude.value = 60;
  await nextTick();
  // An edit in the form does trigger the rule. The exact result doesn't matter here, only that it
  // replaces the 12.
  expect(setup.mission.declination.value).not.toBe(12);
  scope.stop();
});

test('"Defaults" waits too, and then shows the settings that were read after it', async () => {
  setup.mission.salinity.value = 30;
  await open.set();
  const { stopped } = await stopMeasurement();
  await inFastTime(Promise.all([stopped, open.synchronizer.mission.setDefaults()]));
  const sent = keywords();
  // One reading belongs to the stop and one to the defaults. With a single one, the form would
  // show settings from before SETDEFAULT.
  expect(sent.filter((keyword) => keyword === 'GETMISSION')).toHaveLength(2);
  // GETCLOCKSTR is part of the first reading, so SETDEFAULT must not come before it.
  expect(sent.indexOf('SETDEFAULT')).toBeGreaterThan(sent.indexOf('GETCLOCKSTR'));
  expect([setup.mission.salinity.value, isChanged()]).toEqual([35, false]);
});

/**
 * Builds six cases, two for each tab. Without a typed range, the new mode decides and leaves 5 m.
 * A typed 30 wins over it. The blanking distance becomes 0.2 m in both.
 */
const modeCases = (['mission', 'configuration', 'communication'] as const).flatMap((tab) => [
  { tab, typed: undefined, left: [5, 0.2] },
  { tab, typed: 30, left: [30, 0.2] },
]);
test.each(modeCases)(
  'range and blanking distance follow the bottom-track mode unless typed, which the notice reports ($tab, $typed m)',
  async ({ tab, typed, left }) => {
    setup.configuration.btMode = 'Crawler';
    setup.configuration.imuDataStream = 'Off';
    if (typed) setup.mission.range.value = typed;
    expect(await open.set(tab)).toEqual({ success: true });
    const { range, blankingDistance } = setup.mission;
    expect([range.value, blankingDistance.value, isChanged()]).toEqual([...left, false]);
    expect(open.valuesOf('MISSION', 'RANGE', 'BD')).toEqual({ inUse: left, saved: left });
    // MISSION is saved even if nothing was typed there, because the mode has changed its range and
    // blanking distance. Saving only CONFIG would bring back the old ones after a restart.
    expect(open.takeCommands().at(-1)).toBe('SAVE,MISSION,CONFIG');
    expect(open.advice).toEqual([`The maximum range is now ${left[0]} m, and the blanking distance 0.2 m.`]);
  },
);

test('unsaved settings that were changed by a new mode are saved by the next "Set", even after reopening the page', async () => {
  setup.configuration.btMode = 'Crawler';
  refuseSave();
  await open.set('configuration');
  // The instrument itself changed the range from 50 to 5 with the new mode, but the refused SAVE
  // leaves 50 in the saved settings.
  expect(open.valuesOf('MISSION', 'RANGE')).toEqual({ inUse: [5], saved: [50] });
  reopenPage();
  // The 5 was not typed by anyone, so it survives reopening. It still counts as changed, because
  // it differs from the saved 50.
  expect([setup.mission.range.value, isChanged()]).toEqual([5, true]);
  await open.set('configuration');
  expect(open.valuesOf('MISSION', 'RANGE', 'BD')).toEqual({ inUse: [5, 0.2], saved: [5, 0.2] });
  expect(isChanged()).toBe(false);
});

test('after a new mode and a refused mission, the form shows the current mission, and keeps the typed range for the next "Set"', async () => {
  setup.configuration.btMode = 'Crawler';
  setup.mission.range.value = 30;
  open.simulator.faults.reply({ command: 'SETMISSION', answer: 'ERROR', times: 1 });
  expect(await open.set('configuration')).toMatchObject({ failedTab: 'mission' });
  const { range, blankingDistance } = setup.mission;
  // The two fields take different paths: 0.2 was read from the instrument after the mode changed,
  // while the typed 30 was refused and waits in the form.
  expect([range.value, blankingDistance.value, isChanged()]).toEqual([30, 0.2, true]);
  await open.set('configuration');
  expect(open.valuesOf('MISSION', 'RANGE', 'BD')).toEqual({ inUse: [30, 0.2], saved: [30, 0.2] });
});

test('the mission is locked while it is unknown what a new mode has changed', async () => {
  setup.configuration.btMode = 'Crawler';
  open.simulator.faults.reply({ command: 'GETMISSION', answer: 'ERROR' });
  await open.set('configuration');
  // The mode was accepted, but its effect on the mission could not be read. Only this section is
  // locked, since the IMU settings don't depend on the failed reading.
  expect([setup.isUnreadable('mission'), setup.isUnreadable('imu')]).toEqual([true, false]);
  open.simulator.faults.clear();
  await inFastTime(open.synchronizer.mission.getDeviceValues());
  // The 5 is now known and shown. It counts as changed because the instrument uses it without
  // having saved it.
  expect([setup.isUnreadable('mission'), setup.mission.range.value, isChanged()]).toEqual([false, 5, true]);
});

test('the interleave ratio of the current profile is sent and saved immediately, and other edits are kept', async () => {
  // Changes the instrument directly, so the form has to be read again before it shows the 0.
  open.simulator.talvane.settings.preset('TRIG', { CP: 0 });
  await retry();
  open.takeCommands();
  setup.configuration.triggerSource = 'External edges';
  const send = () => inFastTime(open.synchronizer.configuration.setCurrentProfileInterval(5));
  expect(await send()).toBe('success');
  // Only CP is sent. The edited trigger source belongs to the same command, but it must wait for
  // the user's "Set".
  expect(open.takeCommands()).toEqual(['SETTRIG,CP=5', 'SAVE,CONFIG']);
  expect(open.valuesOf('TRIG', 'CP', 'SRC')).toEqual({ inUse: [5, 'INTERNAL'], saved: [5, 'INTERNAL'] });
  const { currentProfileInterval, triggerSource } = setup.configuration;
  expect([currentProfileInterval.value, triggerSource, isChanged()]).toEqual([5, 'External edges', true]);
  // With the edit undone, nothing is left over, which shows that the ratio itself was saved and
  // isn't counted.
  setup.configuration.triggerSource = 'Internal';
  expect(isChanged()).toBe(false);
});

test('a refused ratio does not change the form, and an unsaved ratio is saved by the next "Set"', async () => {
  open.simulator.talvane.settings.preset('TRIG', { CP: 0 });
  await retry();
  const { currentProfileInterval } = setup.configuration;
  const send = () => inFastTime(open.synchronizer.configuration.setCurrentProfileInterval(5));
  open.simulator.faults.reply({ command: 'SETTRIG', answer: 'ERROR', times: 1 });
  expect(await send()).toBe('command-error');
  // The instrument kept 0, so the form does too, and there is nothing to send again.
  expect([currentProfileInterval.value, isChanged()]).toEqual([0, false]);

  refuseSave();
  expect(await send()).toBe('command-error');
  // The same result as above, but another state: the 5 was accepted and only SAVE failed. The form
  // therefore shows it, and it still has to be saved.
  expect([currentProfileInterval.value, isChanged()]).toEqual([5, true]);
  await open.set('configuration');
  expect(open.valuesOf('TRIG', 'CP')).toEqual({ inUse: [5], saved: [5] });
  expect(isChanged()).toBe(false);
});

test('after a failed SAVE and a restart, only settings that still have the sent value count as changed', async () => {
  setup.configuration.frequencyIns.value = 50;
  refuseSave();
  await open.set('configuration');
  await retry();
  expect([setup.configuration.frequencyIns.value, isChanged()]).toEqual([50, true]);
  open.restart();
  await retry();
  // The restart brought back the saved 10. The value that was sent is gone from the instrument, so
  // the application no longer reports it as waiting for a save.
  expect([setup.configuration.frequencyIns.value, isChanged()]).toEqual([10, false]);

  setup.configuration.frequencyIns.value = 50;
  open.simulator.faults.reply({ command: 'SAVE', silentAfterBytes: 0, times: 1 }); // the instrument executes the command anyway
  await open.set('configuration');
  open.restart();
  await retry();
  // This time 50 survives the restart because it was saved. The application did not see the
  // restart, so 50 could also be in use without being saved, and it stays marked.
  expect([setup.configuration.frequencyIns.value, isChanged()]).toEqual([50, true]);
});

test('the settings of a command without an answer count as unsaved until they are sent again', async () => {
  setup.configuration.frequencyIns.value = 50;
  open.simulator.faults.reply({ command: 'SETNAV', silentAfterBytes: 0, times: 1 }); // the instrument executes the command anyway
  expect(await open.set('configuration')).toMatchObject({ failure: 'command-error' });
  reopenPage();
  // The edit would be gone after reopening if it were only in the form. The 50 remains because the
  // instrument may be using it, and it stays marked since nobody confirmed it.
  expect([setup.configuration.frequencyIns.value, isChanged()]).toEqual([50, true]);
  await open.set('configuration');
  expect(open.valuesOf('NAV', 'FREQ')).toEqual({ inUse: [50], saved: [50] });
  expect(isChanged()).toBe(false);
});

test('settings that are lost by a restart during a "Set" stay in the open page, and can be sent again', async () => {
  setup.mission.salinity.value = 30;
  setup.configuration.frequencyIns.value = 50;
  // SETMISSION precedes SETNAV here, so the salinity is already accepted when the connection is
  // cut, but not saved.
  open.simulator.faults.reply({ command: 'SETNAV', cutAfterBytes: 0 });
  await open.set('configuration');
  open.restart();
  open.simulator.faults.clear();
  await inFastTime(open.connection.connect('network'));
  await nextTick();
  expect(open.valuesOf('MISSION', 'SA').inUse).toEqual([35]);
  // The instrument is back at 35. The open page still holds 30, and the difference makes it count
  // as an edit that can be sent again.
  expect([setup.mission.salinity.value, isChanged()]).toEqual([30, true]);
  expect(await open.set('configuration')).toEqual({ success: true });
  expect(open.valuesOf('MISSION', 'SA')).toEqual({ inUse: [30], saved: [30] });
  reopenPage();
  expect([setup.mission.salinity.value, setup.configuration.frequencyIns.value]).toEqual([30, 50]);
});

test('a measurement saves its initial settings', async () => {
  setup.mission.salinity.value = 30;
  refuseSave();
  await open.set();
  expect(isChanged()).toBe(true);
  // Starting is what saves here: the test sends no SAVE after the refused one, yet 30 is found in
  // the saved settings after the stop.
  await inFastTime(open.store.start());
  await inFastTime(open.store.stop());
  expect(open.valuesOf('MISSION', 'SA')).toEqual({ inUse: [30], saved: [30] });
  expect(isChanged()).toBe(false);
});

test('a measurement that another program has started while the application was disconnected has saved its settings too', async () => {
  setup.mission.salinity.value = 30;
  refuseSave();
  await open.set();
  await inFastTime(open.connection.disconnect());
  // Starts the simulator directly, so the application learns about the measurement only when it
  // connects.
  open.simulator.talvane.start('standard');
  await inFastTime(open.connection.connect('network'));
  expect(open.store.isStreaming).toBe(true);
  await inFastTime(open.store.stop());
  expect([setup.mission.salinity.value, isChanged()]).toEqual([30, false]);
});

test('the saved settings are stored without the password', async () => {
  open.simulator.talvane.settings.preset('ETH', { PASSWORD: 'old secret' });
  await retry();
  for (const line of ['SETETH,PASSWORD="new secret"\r\n', 'SETMISSION,SA=20\r\n']) {
    // Neither line is followed by SAVE. The stored copy must therefore keep the salinity of 35,
    // although 20 is in use.
    await inFastTime(open.instrument.sendWrittenLine(line));
  }
  const remembered = localStorage.getItem('talvaneSavedSettings');
  expect(remembered).toContain('"salinity":35');
  // Both passwords contain this word, so the check covers the one that was read as well as the one
  // that was sent.
  expect(remembered).not.toContain('secret');
});

test('after a restart, it is known whether a SAVE without an answer has succeeded', async () => {
  setup.mission.salinity.value = 30;
  open.simulator.faults.reply({ command: 'SAVE', silentAfterBytes: 0, times: 1 }); // the instrument executes the command anyway
  await open.set();
  expect(isChanged()).toBe(true);
  // The application itself restarts the instrument here, so a 30 that is read afterwards can only
  // come from the saved settings. That settles the question which the missing answer left open.
  await inFastTime(createInstrumentCommands().reboot());
  expect([setup.mission.salinity.value, isChanged()]).toEqual([30, false]);
});

test('settings that another page sends are shown in the forms immediately, and count as changed until that page has saved them', async () => {
  setup.mission.salinity.value = 30;
  await inFastTime(open.instrument.setMission({ initialLatitude: 60 }));
  // The second call sends a value that is already in use. That must not be mistaken for a saved
  // one.
  await inFastTime(open.instrument.setMission({ initialLatitude: 60 })); // does not save the first one
  const { initialLatitude, salinity } = setup.mission;
  expect([initialLatitude.value, salinity.value]).toEqual([60, 30]);
  // Undoes the edit of the salinity, so that the remaining change can only be the latitude.
  salinity.value = 35;
  expect(isChanged()).toBe(true);
  await inFastTime(open.instrument.saveSettings({ mission: true }));
  expect(isChanged()).toBe(false);
});

test('settings that were typed in the command line count as changed until they are saved, there or in the setup', async () => {
  const { instrument, connection } = open;
  // Typed lines are followed like sent ones, in lower case too. 'save,config' covers the SETBT
  // before it, but neither of the two SETMISSION lines.
  for (const line of ['SETMISSION,SA=20', 'SETBT,PL=-5', 'save,config', 'GETBT,PL', 'SETMISSION,LAT=60']) {
    await inFastTime(instrument.sendWrittenLine(`${connection.device.formatNMEAString(line)}\r\n`));
  }
  await inFastTime(open.store.refreshInstrument());
  expect([setup.mission.salinity.value, setup.configuration.powerLevelDVL.value]).toEqual([20, -5]);
  // The power level was saved by the typed command, so the configuration has nothing to send. The
  // change that is reported next comes from the mission.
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
  // The new salinity is unknown to the form, so no change can be reported. The separate flag for
  // unread settings is what keeps this from looking up to date.
  expect([open.synchronizer.mission.hasUnreadSettings(), isChanged()]).toEqual([true, false]);
  await retry();
  expect([open.synchronizer.mission.hasUnreadSettings(), setup.mission.salinity.value]).toEqual([false, 20]);
});

test('settings that could not be read again after a measurement are not in sync, until a retry has read them', async () => {
  await inFastTime(open.store.start());
  // Lasts until it is cleared, so the reading after the stop fails for good and the retry only
  // works after `clear`.
  open.simulator.faults.reply({ command: 'ID', answer: '' });
  await inFastTime(open.store.stop());
  expect(open.notices.at(-1)).toBe('The measurement has stopped, but the settings could not be read again');
  expect([open.synchronizer.mission.hasUnreadSettings(), isChanged()]).toEqual([true, false]);
  open.simulator.faults.clear();
  await retry();
  expect(open.synchronizer.mission.hasUnreadSettings()).toBe(false);
});

test('settings that a script sends right after its measurement are not saved by that measurement', async () => {
  await inFastTime(open.instrument.runScript('START\nSTOP\nSETMISSION,SA=20'));
  await inFastTime(new Promise((resolve) => setTimeout(resolve, 5000)));
  await inFastTime(open.store.readChangedSettings());
  // The measurement saved what was in use when it began, which was 35. The 20 came after it, so it
  // is in use only and must still count as changed.
  expect(open.valuesOf('MISSION', 'SA')).toEqual({ inUse: [20], saved: [35] });
  expect([setup.mission.salinity.value, isChanged()]).toEqual([20, true]);
});
