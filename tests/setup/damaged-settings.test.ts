// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test } from 'vitest';
import { nextTick } from 'vue';
import { sendCalibration } from '../../src/app/calibration/instrument-compass';
import type { Iron } from '../../src/app/calibration/file-settings';
import { writeStartPosition } from '../../src/pages/shared/map/start-position';
import { inFastTime } from '../device/application';
import { SERIAL_PACE } from '../device/instrument-connection';
import { openSetup, type OpenSetup } from './setup-connection';

/**
 * Opened anew for each test, so that neither faults nor edited settings reach the next one.
 */
let open: OpenSetup;
beforeEach(async () => {
  open = await openSetup({ serial: true });
});
afterEach(() => open.stop());

/**
 * Sends the edited mission settings at the pace of a serial line, and returns the success or the
 * kind of failure.
 */
const set = () => inFastTime(open.synchronizer.setChangedSetupForms('mission'), SERIAL_PACE);
/**
 * Reduces `SETMISSION,SA=7` to `SETMISSION`, so that commands can be counted and compared without
 * their values. ID commands are left out.
 */
const keywords = () =>
  open
    .takeCommands()
    .map((line) => line.split(',')[0])
    .filter((keyword) => keyword !== 'ID');
/** The instrument receives a wrong digit in this parameter. */
const misread = (command: string, misreadParameter: string, more = {}) =>
  open.simulator.faults.reply({ command, misreadParameter, times: 1, ...more });

// `saved` contains BD and SA, and `sent` counts the SETMISSION commands. A value that comes back
// wrong leads to a second command. If SA and then BD are wrong, the two attempts disagree, so
// nothing is saved and SA keeps its former 35.
test.each([
  { damaged: [], sent: 1, result: { success: true }, saved: [0.1, 30] },
  { damaged: ['BD'], sent: 2, result: { success: true }, saved: [0.1, 30] },
  // The same value twice: the instrument has limited it.
  { damaged: ['SA', 'SA'], sent: 2, result: { success: true }, saved: [0.1, 20] },
  { damaged: ['SA', 'BD'], sent: 2, result: { failure: 'command-error' }, saved: [0.1, 35] },
])('over a serial line, settings with damage in $damaged are saved as $saved', async (row) => {
  const { salinity, blankingDistance } = open.setup.mission;
  salinity.value = 30;
  // Each fault is used once, so two entries damage the first command and its repetition.
  for (const parameter of row.damaged) misread('SETMISSION', parameter);
  expect(await set()).toMatchObject(row.result);
  expect(keywords().filter((line) => line === 'SETMISSION')).toHaveLength(row.sent);
  expect(open.valuesOf('MISSION', 'BD', 'SA').saved).toEqual(row.saved);
  // After a success the form shows what was saved, which is 20 instead of the entered 30 if the
  // instrument seems to have limited the value.
  if ('success' in row.result) return expect([blankingDistance.value, salinity.value]).toEqual(row.saved);

  expect(open.notices).toEqual(['Failed to set mission settings']);
  expect(open.advice).toEqual([expect.stringMatching(/Nothing was saved\. Send the settings again/)]);
  // The faults are used up by now, and the edit is still in the form, so the same "Set" succeeds.
  expect(await set()).toEqual({ success: true });
  expect(open.valuesOf('MISSION', 'BD', 'SA').saved).toEqual([0.1, 30]);
});

test('after a failure, "Retry" shows the saved settings instead of the wrong ones', async () => {
  const { salinity, blankingDistance } = open.setup.mission;
  salinity.value = 30;
  for (const parameter of ['SA', 'BD']) misread('SETMISSION', parameter);
  await set();
  expect(open.setup.hasUnsentEdits(['mission'])).toBe(true);
  await inFastTime(open.synchronizer.mission.getDeviceValues(), SERIAL_PACE);
  // The repeated command corrected SA but brought a wrong BD, so the instrument works with 1.1
  // while 0.1 is still saved.
  expect(open.valuesOf('MISSION', 'BD', 'SA').inUse).toEqual([1.1, 30]);
  // The form takes neither the wrong 1.1 nor the edited 30, but the values that were saved before.
  expect([blankingDistance.value, salinity.value]).toEqual([0.1, 35]);
  expect(await set()).toEqual({ success: true });
  // "Set" has to send these values although they equal the saved ones, because the instrument was
  // using others.
  expect(open.valuesOf('MISSION', 'BD', 'SA').inUse).toEqual([0.1, 35]);
});

test('a wrong value is corrected by the next "Set" if the instrument does not answer the damaged command', async () => {
  open.setup.mission.salinity.value = 30;
  // Both attempts take effect with the wrong digit, but neither is answered, so the application
  // cannot learn of the damage from a reply.
  misread('SETMISSION', 'BD', { silentAfterBytes: 0, times: 2 });
  expect(await set()).toMatchObject({ failure: 'command-error' });
  expect(open.advice).toEqual(['The instrument does not respond']);
  expect(open.valuesOf('MISSION', 'BD').inUse).toEqual([1.1]);
  // BD was never edited in the form. It must be sent all the same, or the 1.1 would be saved
  // together with the new salinity.
  expect(await set()).toEqual({ success: true });
  expect(open.valuesOf('MISSION', 'BD', 'SA').saved).toEqual([0.1, 30]);
});

test('a wrong value is corrected by the next "Set" if the cable was pulled before the value was read', async () => {
  const { setup, connection } = open;
  setup.mission.salinity.value = 30;
  // The connection breaks before the first byte of the answer, after the wrong value has arrived.
  misread('SETMISSION', 'BD', { cutAfterBytes: 0 });
  expect(await set()).toMatchObject({ failure: 'command-error' });
  setup.closePage(); // to connect again
  await inFastTime(connection.connect('network'));
  // Lets Vue process the new connection before the page opens again.
  await nextTick();
  setup.openPage();
  expect(open.store.instrument!.config.mission?.blankingDistance).toBe(1.1);
  // The settings read from the instrument contain the wrong 1.1, but the form must keep 0.1, since
  // otherwise the next "Set" would confirm the damage.
  expect(setup.mission.blankingDistance.value).toBe(0.1);
  expect(await set()).toEqual({ success: true });
  expect(open.valuesOf('MISSION', 'BD', 'SA').saved).toEqual([0.1, 30]);
});

test('after a refused "Set", the form follows the instrument again, so a value that was typed in the command line is not undone', async () => {
  const { salinity, blankingDistance } = open.setup.mission;
  // The command and its repetition are both refused, so unlike in the tests above, no wrong value
  // is in use afterwards.
  open.simulator.faults.reply({ command: 'SETMISSION', answer: 'ERROR', times: 2 });
  blankingDistance.value = 1;
  expect(await set()).toMatchObject({ failure: 'command-error' });
  await inFastTime(open.instrument.sendWrittenLine('SETMISSION,SA=7\r\n'), SERIAL_PACE);
  await inFastTime(open.store.readChangedSettings(), SERIAL_PACE);
  // The form keeps its own edit of BD and takes over the 7 from the command line. If it held on to
  // the old salinity, the next "Set" would undo the 7.
  expect([blankingDistance.value, salinity.value]).toEqual([1, 7]);
  expect(await set()).toEqual({ success: true });
  expect(open.valuesOf('MISSION', 'BD', 'SA').saved).toEqual([1, 7]);
});

test('a wrong value is corrected by the next "Set" if only the repeated command was refused', async () => {
  open.setup.mission.salinity.value = 30;
  misread('SETMISSION', 'BD', { silentAfterBytes: 0 });
  // The first command takes effect without an answer, and its repetition gets this error. A
  // refusal therefore does not prove that the instrument is unchanged.
  open.simulator.faults.reply({ command: 'SETMISSION', answer: 'ERROR', times: 1 });
  expect(await set()).toMatchObject({ failure: 'command-error' });
  expect(open.valuesOf('MISSION', 'BD').inUse).toEqual([1.1]);
  expect(await set()).toEqual({ success: true });
  expect(open.valuesOf('MISSION', 'BD', 'SA').saved).toEqual([0.1, 30]);
});

test.each([1, 60])('a value that changes by itself every %i ms does not prevent "Set"', async (stepMs) => {
  open.simulator.faults.latitudeStepMs = stepMs;
  open.setup.mission.salinity.value = 30;
  expect(await set()).toEqual({ success: true });
  const [salinity, latitude] = open.valuesOf('MISSION', 'SA', 'LAT').saved;
  // The latitude goes on changing while the settings are sent and compared, so only its whole
  // degrees are predictable.
  expect([salinity, Math.floor(Number(latitude))]).toEqual([30, 59]);
});

test('over a serial line, a clock that was set to a wrong time is set again', async () => {
  const { mission } = open.setup;
  mission.syncClock = false;
  mission.timeObject = new Date('2030-05-01T12:00:00Z');
  open.synchronizer.mission.markClockChanged();
  misread('SETCLOCKSTR', 'TIME');
  expect(await set()).toEqual({ success: true });
  // After the wrong time, the clock is read twice before it is set again. The second setting is
  // confirmed by a single reading.
  expect(keywords()).toEqual(['SETCLOCKSTR', 'GETCLOCKSTR', 'GETCLOCKSTR', 'SETCLOCKSTR', 'GETCLOCKSTR']);
  expect(open.synchronizer.hasUnsavedSetupChanges.value).toBe(false);
});

/**
 * The values expected for M11 and M22 below are the first two numbers on the diagonal of
 * `softIron`.
 */
const iron = {
  hardIron: [0.1, 0.2, 0.3],
  softIron: [
    [0.9, 0, 0],
    [0, 0.8, 0],
    [0, 0, 1],
  ],
} as const satisfies Iron;
test.each([
  {
    group: 'MAGCAL',
    names: ['M11', 'M22'],
    once: 'HX',
    values: [0.9, 0.8],
    send: () => sendCalibration(iron, undefined),
  },
  {
    group: 'MISSION',
    names: ['LONG', 'LAT'],
    once: 'LONG',
    values: [5, 60],
    // The longitude comes first, so 60 is the latitude.
    send: () => writeStartPosition([5, 60]),
  },
])('a damaged $names is never saved in $group', async ({ group, names, once, values, send }) => {
  const before = open.valuesOf(group, ...names).saved;
  // Two different parameters are damaged, one in each attempt, so that neither attempt arrives
  // intact.
  for (const name of names) misread(`SET${group}`, name);
  expect(await inFastTime(send(), SERIAL_PACE)).toBe(false);
  expect(open.valuesOf(group, ...names).saved).toEqual(before);
  expect(open.advice).toEqual([expect.stringMatching(/Nothing was saved\. Send the settings again/)]);
  await set(); // doesn't save them either
  expect(open.valuesOf(group, ...names).saved).toEqual(before);

  misread(`SET${group}`, once); // refused if it is HX, since the limit is 1
  // A single damaged command is made good by the repetition, so the caller is told of a success
  // and the intended values are saved.
  expect(await inFastTime(send(), SERIAL_PACE)).toBe(true);
  expect(open.valuesOf(group, ...names).saved).toEqual(values);
});
