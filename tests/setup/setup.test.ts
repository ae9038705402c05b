// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { effectScope, nextTick, watch, type EffectScope } from 'vue';
import { createSetupSynchronizer, followComputerClock } from '../../src/app';
import { createInstrumentCommands, useInstrumentStore } from '../../src/device';
import { inFastTime } from '../device/application';
import { SERIAL_PACE } from '../device/instrument-connection';
import { openSetup, type OpenSetup } from './setup-connection';

/**
 * Exercises the setup forms and the synchronizer that sends them, against a simulated instrument.
 * A typical test edits fields of `setup`, lets `open.synchronizer` send or read, and compares the
 * received commands, the notices and the form values. Both variables are replaced before each
 * test, so edits and faults don't carry over through them. Received commands are removed when they
 * are taken, so a later check sees only newer ones. A promise that is kept without awaiting it is
 * deliberate: it leaves work pending while something else begins.
 */
let open: OpenSetup;
let setup: OpenSetup['setup'];

beforeEach(async () => {
  open = await openSetup();
  ({ setup } = open);
});
afterEach(() => open.stop());

/**
 * Goes through `open` at the moment of the call, so it also follows a test that replaces the
 * connection.
 */
const isChanged = () => open.synchronizer.hasUnsavedSetupChanges.value;
/** Returns the received commands without questions. */
const takeChanges = () => open.takeCommands().filter((line) => !line.startsWith('GET'));
/**
 * Reduces each line to its first part: 'SAVE,MISSION,CONFIG,COMM' becomes 'SAVE'. Only lines that
 * start with GET are dropped, so an 'ID' request still shows up in the result.
 */
const keywords = () => takeChanges().map((line) => line.split(',')[0]);

/**
 * Makes one edit for each of four commands: SETMISSION, SETETH, SETTRIG and SETIMU. Two of them
 * belong to the configuration tab, so a test can let one fail after the other was accepted.
 */
function changeEveryTab(): void {
  setup.mission.salinity.value = 30;
  setup.communication.ipMethod = 'STATIC';
  setup.configuration.triggerSource = 'External edges';
  setup.configuration.imuDataStream = 'Off';
}

test('only changed commands are sent, the active tab last and the network address last of all', async () => {
  changeEveryTab();
  expect(await open.set('mission')).toEqual({ success: true });
  const sent = takeChanges();
  // With the mission tab active, its command follows the two of the configuration. SETETH comes
  // even later than the active tab, and a single SAVE closes the sequence for all of them.
  expect(sent.map((line) => line.split(',')[0])).toEqual([
    'SETIMU',
    'SETTRIG',
    'SETMISSION',
    'SETETH',
    'SAVE',
  ]);
  expect(sent.at(-1)).toBe('SAVE,MISSION,CONFIG,COMM');
  expect(open.notices).toEqual(['Setup settings updated']);

  // Without new edits, a second "Set" sends nothing at all, not even SAVE.
  await open.set('mission');
  expect(keywords()).toEqual([]);
});

test('a form with errors stops everything before the first command', async () => {
  changeEveryTab();
  // The form with the error is on another tab than the active one, so this only passes if all
  // forms are validated before anything is sent.
  setup.configuration.configurationFrom = { validate: async () => false };
  expect(await open.set('mission')).toEqual({
    success: false,
    failedTab: 'configuration',
    failure: 'validation-error',
  });
  expect([keywords(), open.notices]).toEqual([[], ['configuration form contains errors']]);
  expect(isChanged()).toBe(true);
});

test('an empty number or an invalid time counts as a change until the field is corrected', async () => {
  // Null stands for a field that the user has emptied. It can't be sent, but it must not pass for
  // "unchanged" either, or the user could leave the page without noticing.
  setup.mission.salinity.value = null;
  expect([isChanged(), setup.hasUnsentEdits(['mission'])]).toEqual([true, true]);
  setup.mission.missionForm = { validate: async () => false };
  expect(await open.set('mission')).toMatchObject({ failedTab: 'mission', failure: 'validation-error' });
  expect(keywords()).toEqual([]);

  // 35 is the value that the instrument already has, so typing it again leaves no difference.
  setup.mission.salinity.value = 35;
  expect(isChanged()).toBe(false);
  // Month 13 doesn't exist, so the text can't become a time. It stays in `timeEdit` as typed.
  setup.mission.timeEdit = '2027-13';
  expect(isChanged()).toBe(true);
  setup.mission.salinity.value = null;
  // Reading from the instrument discards both invalid entries: the number is filled again, and the
  // typed text is removed.
  await inFastTime(open.synchronizer.mission.getDeviceValues());
  expect([setup.mission.salinity.isEmpty, setup.mission.timeEdit, isChanged()]).toEqual([
    false,
    undefined,
    false,
  ]);
});

test('after a refused command, the next "Set" sends and saves the missing settings', async () => {
  changeEveryTab();
  // The fault applies once, so the same command succeeds in the second "Set" below.
  open.simulator.faults.reply({ command: 'SETTRIG', answer: 'ERROR', times: 1 });
  expect(await open.set('communication')).toMatchObject({
    failedTab: 'configuration',
    failure: 'command-error',
  });
  expect(keywords()).toEqual(['SETMISSION', 'SETIMU', 'SETTRIG', 'ID']); // ID is sent because the instrument may have started to measure
  expect(open.notices).toEqual(['Failed to set trigger settings']);
  expect(open.advice).toEqual(['Simulated fault']); // the instrument's own error text
  // Only the tab whose command was refused carries the error, and the mission form is unlocked
  // again after the failure.
  expect([setup.configuration.syncError, setup.mission.syncError, setup.mission.disabled]).toEqual([
    true,
    false,
    false,
  ]);
  // The instrument has accepted the changes of the mission, so "Retry" wouldn't discard them.
  expect(
    (['mission', 'configuration', 'communication'] as const).filter((tab) => setup.hasUnsentEdits([tab])),
  ).toEqual(['configuration', 'communication']);

  expect(await open.set('communication')).toEqual({ success: true });
  // The first attempt ended before SAVE. SETMISSION and SETIMU are therefore repeated although the
  // instrument had accepted them, and one SAVE then covers everything.
  expect(keywords()).toEqual(['SETMISSION', 'SETIMU', 'SETTRIG', 'SETETH', 'SAVE']);
  expect([setup.configuration.syncError, isChanged()]).toEqual([false, false]);
});

test('if the instrument does not respond on a network, the user is advised to connect again', async () => {
  // An empty answer simulates silence. Unlike an ERROR, it brings no text from the instrument, so
  // the advice has to come from the application.
  open.simulator.faults.reply({ command: 'SETMISSION', answer: '', times: 1 });
  setup.mission.salinity.value = 30;
  await open.set();
  expect([open.notices, open.advice]).toEqual([
    ['Failed to set mission settings'],
    ['The instrument does not respond. Disconnect and connect again.'],
  ]);
});

test('accepted but unsaved settings count as changed until they are saved, even after reading again', async () => {
  setup.configuration.frequencyIns.value = 50;
  open.simulator.faults.reply({ command: 'SAVE', answer: 'ERROR', times: 1 });
  await open.set('configuration');
  expect(open.notices).toEqual(['Failed to store Setup settings']);
  // Two questions with different answers here: the instrument uses 50, so no edit is unsent, but
  // the value is not saved, so the setup as a whole still counts as changed.
  expect(setup.hasUnsentEdits(['configuration'])).toBe(false);

  await inFastTime(open.synchronizer.configuration.getDeviceValues());
  expect([setup.configuration.frequencyIns.value, isChanged()]).toEqual([50, true]);

  open.takeCommands();
  await open.set('configuration');
  // SETNAV is sent once more before SAVE, although the form and the instrument already agree on
  // 50.
  expect(keywords()).toEqual(['SETNAV', 'SAVE']);
  expect(isChanged()).toBe(false);
});

test('no edit is lost if the connection is cut between two commands', async () => {
  changeEveryTab();
  // With 'communication' active, SETMISSION goes out first and is accepted. The connection is cut
  // at SETIMU, so the edits are split between accepted and unsent ones.
  open.simulator.faults.reply({ command: 'SETIMU', cutAfterBytes: 0 });
  expect(await open.set('communication')).toMatchObject({ success: false, failedTab: 'configuration' });

  setup.closePage(); // to connect again
  // The fault has no `times`, so without this it would cut the new connection at the next SETIMU
  // as well.
  open.simulator.faults.clear();
  await inFastTime(open.connection.connect('network'));
  await nextTick();
  setup.openPage();
  await nextTick();
  expect(setup.configuration.triggerSource).toBe('External edges');
  open.takeCommands();
  expect(await open.set('communication')).toEqual({ success: true });
  // The full sequence is sent again, including SETMISSION, because nothing was saved before the
  // cut.
  expect(keywords()).toEqual(['SETMISSION', 'SETIMU', 'SETTRIG', 'SETETH', 'SAVE']);
});

test('unsent edits are not sent after a disconnect', async () => {
  changeEveryTab();
  // The user ends this connection on purpose. That is the difference from the cut connection
  // above, after which the edits are still there.
  await inFastTime(open.connection.disconnect());
  setup.closePage();
  await inFastTime(open.connection.connect('network'));
  await nextTick();
  setup.openPage();
  await nextTick();
  expect(isChanged()).toBe(false);
});

/**
 * Resolves at the first change of the connection state, not at once, because the watcher isn't
 * immediate. The sync flush makes it resolve during the change itself instead of in a later tick.
 */
const untilDisconnected = () =>
  new Promise((resolve) => watch(open.connection.device.state.isConnected, resolve, { flush: 'sync' }));
test.each([
  {
    work: 'an erasure of the recorder',
    // The FORMAT command gets no answer from the simulator, so this work is still pending when
    // "Set" begins.
    begin: () => createInstrumentCommands().formatRecorder(),
    notice: 'Failed to set mission settings',
  },
  {
    work: 'other work on the settings',
    // Occupies the queue until the connection ends, so the work behind it can't finish earlier.
    begin: () => open.store.runInQueue(untilDisconnected),
    notice: 'Failed to store Setup settings',
  },
])('after a disconnect, changes that were waiting for $work have failed', async ({ begin, notice }) => {
  // Lets 100 ms of simulated time pass. The first pause lets the blocking work begin, the second
  // lets "Set" arrive behind it. Without them, the disconnect could come before anything is
  // waiting.
  const pause = () => inFastTime(new Promise((resolve) => setTimeout(resolve, 100)));
  open.simulator.faults.reply({ command: 'FORMAT', answer: '' });
  setup.mission.salinity.value = 30;
  void begin();
  await pause();
  const setting = open.synchronizer.setChangedSetupForms('mission');
  await pause();
  await inFastTime(open.connection.disconnect());
  // The waiting "Set" must settle with a failure. If it stayed pending, the page would have no
  // result to show.
  expect(await inFastTime(setting)).toMatchObject({ failure: 'command-error' });
  // The interrupted work may report a failure of its own, so only notices about settings are
  // compared, and exactly one is expected.
  expect(open.notices.filter((text) => /settings|setup/i.test(text))).toEqual([notice]);
});

test('a setting that another program has changed keeps its new value', async () => {
  // Changes the instrument behind the application's back: the form still holds the old blanking
  // distance when "Set" begins.
  open.simulator.talvane.settings.preset('MISSION', { BD: 0.7 });
  const { blankingDistance, salinity } = setup.mission;
  salinity.value = 30;
  expect(await open.set('mission')).toEqual({ success: true });
  // Only the salinity was edited. If the form's old blanking distance were written along with it,
  // 0.7 would be lost, both in the form and in the saved settings.
  expect([blankingDistance.value, open.valuesOf('MISSION', 'BD', 'SA').saved]).toEqual([0.7, [0.7, 30]]);
});

test('over a serial line, a damaged digit in an answer changes no setting', async () => {
  // The connection from `beforeEach` is not serial, so it is closed and both variables are
  // replaced. `afterEach` then stops the serial one.
  await open.stop();
  open = await openSetup({ serial: true });
  ({ setup } = open);
  const { faults } = open.simulator;
  const damageSalinity = () => faults.reply({ command: 'GETMISSION', damagedParameter: 'SA', times: 1 });
  // `open.set` doesn't pass a pace, so the serial tests need this variant with SERIAL_PACE.
  const set = () => inFastTime(open.synchronizer.setChangedSetupForms('mission'), SERIAL_PACE);
  const { salinity, blankingDistance } = setup.mission;

  damageSalinity();
  await inFastTime(open.instrument.getMission(), SERIAL_PACE);
  // The instrument has 35, but the damaged answer reads 25 and reaches the form. The next "Set"
  // must not send this 25 as if the user had typed it.
  expect(salinity.value).toBe(25);
  blankingDistance.value = 1;
  expect(await set()).toEqual({ success: true });
  // Only the blanking distance was typed, so the instrument saves 1 and keeps 35, and the form
  // returns from the wrong 25 to 35.
  expect([salinity.value, open.valuesOf('MISSION', 'BD', 'SA').saved]).toEqual([35, [1, 35]]);

  // Now 25 is a real edit, while the damaged answer also says 25. Trusting that answer would make
  // the command look unnecessary, and the instrument would stay at 35.
  salinity.value = 25;
  damageSalinity(); // the damaged answer contains the typed value
  expect(await set()).toEqual({ success: true });
  expect([salinity.value, open.valuesOf('MISSION', 'BD', 'SA').saved]).toEqual([25, [1, 25]]);

  faults.reply({ command: 'LISTCFG', damagedParameter: 'SA', times: 1 });
  const exportScript = () => inFastTime(open.instrument.getConfigScript(), SERIAL_PACE);
  // The damage applies to one listing only. The exports can only be equal if the first one was
  // corrected, because the second one is intact.
  expect(await exportScript()).toEqual(await exportScript());
});

test('while settings are sent, nothing else sends, resets or fills the forms', async () => {
  setup.mission.salinity.value = 30;
  // Not awaited, so the sending is still in progress during the steps below.
  const first = open.synchronizer.setChangedSetupForms('mission');
  await new Promise((resolve) => setImmediate(resolve)); // the simulated time stands still
  expect([setup.configuration.disabled, setup.communication.disabled]).toEqual([true, true]);

  // Closing and opening the page normally discards edits. During a "Set" it must not, or the value
  // would disappear from the form while it is being sent.
  setup.closePage();
  setup.openPage();
  const others = [
    open.synchronizer.setChangedSetupForms('mission'),
    open.synchronizer.mission.setDefaults(),
    open.synchronizer.configuration.getDeviceValues(),
  ];
  // The other three calls return undefined: they are turned away, not queued for later. A queued
  // `setDefaults` would undo the salinity that was just sent.
  expect(await inFastTime(Promise.all([first, ...others]))).toEqual([
    { success: true },
    undefined,
    undefined,
    undefined,
  ]);
  expect(keywords()).toEqual(['SETMISSION', 'SAVE']);
  expect([setup.mission.salinity.value, isChanged()]).toEqual([30, false]);
});

test('defaults are set, saved and shown', async () => {
  // First saves 30, so that the defaults have something to replace in the saved settings too, not
  // only in the form.
  setup.mission.salinity.value = 30;
  await open.set();
  await inFastTime(open.synchronizer.mission.setDefaults());
  expect([setup.mission.salinity.value, isChanged()]).toEqual([35, false]);
  expect(
    open.simulator.talvane.settings
      .afterRestart(open.simulator.talvane.firmware.running)
      .number('MISSION', 'SA'),
  ).toBe(35);
});

test('a section that could not be read is locked and never sent', async () => {
  // Without `times`, the refusal lasts until `clear`, so repeated attempts to read the section
  // fail as well.
  open.simulator.faults.reply({ command: 'GETGNSS', answer: 'ERROR' });
  await inFastTime(open.store.refreshInstrument());
  await nextTick();
  expect([setup.isUnreadable('gnss'), setup.isUnreadable('imu')]).toEqual([true, false]);
  setup.configuration.gnssLeverArmX.value = 3;
  // There is no known value to compare the 3 with, so the edit doesn't count as a change and can't
  // lead to a command.
  expect(isChanged()).toBe(false);

  open.simulator.faults.clear();
  await inFastTime(open.synchronizer.configuration.getDeviceValues());
  // Once the section can be read, the instrument's 0 replaces the 3 that was entered while it was
  // locked.
  expect([setup.isUnreadable('gnss'), setup.configuration.gnssLeverArmX.value]).toEqual([false, 0]);
});

test('a card reads its missing settings again, and edits on other cards are kept', async () => {
  for (const command of ['GETIMU', 'GETCLOCKSTR'])
    open.simulator.faults.reply({ command, answer: '', times: 1 });
  await inFastTime(open.store.refreshInstrument());
  await nextTick();
  expect([setup.isUnreadable('imu'), setup.isUnreadable('clock'), setup.isUnreadable('gnss')]).toEqual([
    true,
    true,
    false,
  ]);
  setup.configuration.gnssLeverArmX.value = 3;
  open.takeCommands();
  await inFastTime(open.synchronizer.readMissing(['imu']));
  await inFastTime(open.synchronizer.readMissing(['clock']));
  // Each call reads only its own section. A full refresh would also ask for the GNSS settings and
  // put the edited lever arm at risk.
  expect(open.takeCommands().filter((line) => line !== 'ID')).toEqual(['GETIMU', 'GETCLOCKSTR']);
  expect([setup.isUnreadable('imu'), setup.isUnreadable('clock')]).toEqual([false, false]);
  expect([setup.configuration.gnssLeverArmX.value, setup.mission.systemClockEnable]).toEqual([3, true]);
});

test('a position that is cleared is cleared on the instrument too', async () => {
  setup.mission.initialLatitude.value = 59.5;
  setup.mission.initialLongitude.value = 10.5;
  await open.set();
  setup.mission.initialLatitude.value = 9999;
  open.takeCommands();
  await open.set();
  // The latitude must be sent explicitly, because leaving it out would keep 59.5 on the
  // instrument. The longitude goes along although it wasn't edited.
  expect(takeChanges()[0]).toContain('LAT=9999,LONG=10.5');
  setup.mission.salinity.value = 30;
  await open.set();
  // The cleared position was accepted, so a later change of the salinity doesn't repeat it.
  expect(takeChanges()[0]).not.toContain('LAT');
});

test('the clock is set to the time at the moment of sending, and needs no save', async () => {
  setup.mission.syncClock = false;
  // Assigning the time is not enough here: the synchronizer is told about the change by the call
  // that follows.
  setup.mission.timeObject = new Date('2030-05-01T12:00:00Z');
  open.synchronizer.mission.markClockChanged();
  // Five simulated seconds pass between the entry and "Set", so 12:00:00 must arrive as 12:00:05.
  await inFastTime(new Promise((resolve) => setTimeout(resolve, 5000)));
  await open.set('configuration');
  // `takeCommands` keeps questions and SAVE, so this single line also shows that neither was sent.
  expect(open.takeCommands()).toEqual(['SETCLOCKSTR,TIME="2030-05-01 12:00:05"']);

  setup.mission.systemClockEnable = false;
  await open.set();
  expect(open.takeCommands()).toEqual(['SETCLOCKSTR,TIME=""']);
});

test('the form shows the clock of the instrument, even if it differs from the computer', async () => {
  open.simulator.talvane.clockOffset = 3_600_000;
  await inFastTime(open.store.refreshInstrument());
  const { syncClock, timeObject } = setup.mission;
  // 3,600,000 ms are 60 minutes. Rounding to minutes absorbs the time that passes between the
  // reading and the comparison.
  expect([syncClock, Math.round((timeObject!.getTime() - Date.now()) / 60_000)]).toEqual([false, 60]);
});

describe('a clock with an error of 20 seconds that the user has not touched', () => {
  const readAgain = () => inFastTime(open.synchronizer.mission.getDeviceValues());
  beforeEach(async () => {
    // The offset alone is not visible to the application. It has to read the clock again to notice
    // the 20 seconds.
    open.simulator.talvane.clockOffset = 20_000;
    await readAgain();
    open.takeCommands();
  });

  test('is only corrected by "Set" on the tab that shows it', async () => {
    // A synchronizer that is created for one tab judges the clock only if that tab shows it, so
    // the same error counts on the mission tab and not on the configuration tab.
    const isChangedOn = (tab: 'mission' | 'configuration') =>
      createSetupSynchronizer(tab).hasUnsavedSetupChanges.value;
    expect([isChangedOn('mission'), isChangedOn('configuration')]).toEqual([true, false]);
    setup.configuration.led = false;
    await open.set('configuration');
    // The clock is left alone, and so there is no advice about a correction.
    expect([keywords(), open.advice]).toEqual([['SETINST', 'SAVE'], []]);

    setup.mission.salinity.value = 30;
    await open.set('mission');
    expect(keywords()).toEqual(['SETMISSION', 'SETCLOCKSTR', 'SAVE']);
    expect([open.advice, isChanged()]).toEqual([["The instrument's clock was corrected."], false]);
  });

  test('keeps its time if the user does not want the time of the computer, until the user disconnects', async () => {
    setup.useComputerTime(false);
    expect(isChanged()).toBe(false);
    // The user's choice must survive both a reopened page and a new reading, which would otherwise
    // turn the 20 seconds into a change again.
    setup.closePage();
    setup.openPage();
    await readAgain();
    open.takeCommands();
    setup.mission.salinity.value = 30;
    await open.set('mission');
    expect([keywords(), setup.mission.syncClock]).toEqual([['SETMISSION', 'SAVE'], false]);

    setup.useComputerTime(true);
    expect(isChanged()).toBe(true);
    // Back to the declined state, so that the true at the end can only come from the disconnect.
    setup.useComputerTime(false);
    await inFastTime(open.connection.disconnect());
    await inFastTime(open.connection.connect('network'));
    expect(setup.mission.syncClock).toBe(true);
  });
});

test('a notice reports that the network settings were among the changes', async () => {
  changeEveryTab();
  await open.set('mission');
  expect(open.advice).toEqual(['The network settings were among the changes.']);
});

describe("after the computer's clock was set forward by 5 minutes", () => {
  let page: EffectScope;
  beforeEach(async () => {
    // Starts from a clock that agrees with the computer. Otherwise the error below could not be
    // attributed to the jump.
    await inFastTime(open.synchronizer.mission.getDeviceValues());
    expect([setup.mission.syncClock, setup.clockErrorMs]).toEqual([true, 0]);
    page = effectScope();
    // The follower must run before the time jumps. Its own scope takes the place of a component,
    // and `afterEach` stops it so that it doesn't react in later tests.
    page.run(followComputerClock);
    vi.setSystemTime(Date.now() + 300_000);
    open.takeCommands();
  });
  afterEach(() => page.stop());
  const wait = () => inFastTime(new Promise((resolve) => setTimeout(resolve, 5000)));

  test('the clock of the instrument is read once more, and shown as wrong', async () => {
    await wait();
    expect(open.takeCommands()).toEqual(['GETCLOCKSTR']);
    // The computer is now ahead, so the instrument's error is negative: -300,000 ms divided by
    // 10,000 is -30. The coarse rounding hides small delays.
    expect([setup.mission.syncClock, Math.round(setup.clockErrorMs / 10_000)]).toEqual([false, -30]);
  });

  test('the clock is not read during a firmware upgrade, but afterwards', async () => {
    useInstrumentStore().isUpdatingFw = true;
    await wait();
    expect(open.takeCommands()).toEqual([]);
    useInstrumentStore().isUpdatingFw = false;
    await wait();
    // The jump that was noticed during the upgrade is not forgotten: one reading follows as soon
    // as the flag is cleared.
    expect(open.takeCommands()).toEqual(['GETCLOCKSTR']);
  });

  test('a clock that could not be read is not requested again and again', async () => {
    open.simulator.faults.reply({ command: 'GETCLOCKSTR', answer: 'ERROR' });
    await wait();
    // The refusal is permanent, so a follower that repeated the request until it succeeded would
    // send it many times in these five seconds.
    expect(open.takeCommands().filter((line) => line === 'GETCLOCKSTR')).toHaveLength(1);
  });

  test('the text that the user has entered is kept', async () => {
    setup.mission.timeEdit = '2027-13';
    await wait();
    expect(open.takeCommands()).toEqual(['GETCLOCKSTR']);
    // The clock is read, but the form isn't filled from it: the invalid text stays, and
    // `syncClock` keeps the value from before the jump.
    expect([setup.mission.timeEdit, setup.mission.syncClock]).toEqual(['2027-13', true]);
  });

  test('the time that the user has entered does not follow the computer', async () => {
    setup.mission.syncClock = false;
    setup.mission.timeObject = new Date(Date.UTC(2030, 0));
    // A second jump, of one hour. A time that followed the computer would be off by at least 60
    // minutes, so the 0 below is unambiguous.
    vi.setSystemTime(Date.now() + 3_600_000);
    await wait();
    expect(open.takeCommands()).toEqual(['GETCLOCKSTR']);
    expect(Math.round((Number(setup.mission.timeObject) - Date.UTC(2030, 0)) / 60_000)).toBe(0);
  });
});

test('newly read settings fill the forms, but do not replace edits of the open page', async () => {
  const { settings } = open.simulator.talvane;
  settings.preset('MISSION', { SA: 20 });
  await inFastTime(open.store.refreshInstrument());
  await nextTick();
  expect(setup.mission.salinity.value).toBe(20);

  setup.mission.range.value = 30;
  settings.preset('MISSION', { SA: 10 });
  await inFastTime(open.store.refreshInstrument());
  await nextTick();
  // Both happen in one form: the edited range keeps 30, while the untouched salinity follows the
  // instrument to 10.
  expect([setup.mission.range.value, setup.mission.salinity.value]).toEqual([30, 10]);

  setup.closePage();
  // Closing drops the unsent range and returns to the instrument's 50. The salinity of 10 was
  // read, not typed, so it stays.
  expect([setup.mission.range.value, setup.mission.salinity.value]).toEqual([50, 10]);

  // A value that is set while the page is closed is not an edit by the user, and opening the page
  // replaces it.
  setup.mission.range.value = 30;
  setup.openPage();
  expect(setup.mission.range.value).toBe(50);
});

test('a mission starts with the settings of the instrument, not with unsent edits', async () => {
  setup.configuration.useWtInIns = false;
  setup.configuration.wtMode = 'Estimated current';
  await inFastTime(open.store.start());
  expect([setup.configuration.applyUseWtInIns, setup.configuration.updateWtMode]).toEqual([true, 'Fixed']);
  // During the measurement, the applied value decides. After the stop, this temporary false no
  // longer has an effect.
  setup.configuration.applyUseWtInIns = false;
  expect(setup.insUsesWaterTrack).toBe(false);
  await inFastTime(open.store.stop());
  expect(setup.insUsesWaterTrack).toBe(true);
});

test('a measurement that is started during a "Set" uses all settings, which are saved', async () => {
  setup.mission.salinity.value = 30;
  const setting = open.synchronizer.setChangedSetupForms('mission');
  // Called before "Set" has finished. START must come after SAVE, or the measurement would begin
  // with the old salinity.
  const started = useInstrumentStore().start();
  expect(await inFastTime(Promise.all([setting, started]))).toEqual([{ success: true }, true]);
  expect(keywords()).toEqual(['SETMISSION', 'SAVE', 'START']);
});

test('a running "Set" does not save a setting that is only changed for a calibration', async () => {
  open.simulator.talvane.settings.preset('AHRS', { DS: 'OFF' });
  await inFastTime(useInstrumentStore().refreshInstrument());
  open.takeCommands();
  setup.configuration.imuDataStream = 'Off';
  const setting = open.synchronizer.setChangedSetupForms('mission');
  await inFastTime(Promise.all([setting, useInstrumentStore().startFieldCalibration()]));
  // The order is the point: SAVE comes before SETAHRS. The other way round, the temporary value
  // for the calibration would be saved with the IMU change.
  expect(keywords()).toEqual(['SETIMU', 'SAVE', 'SETAHRS', 'FIELDCAL']);
});

test('a start that is waiting for other work on settings also waits for a "Set" that starts in the meantime', async () => {
  const store = useInstrumentStore();
  // Occupies the queue with a reading, so that the start has something to wait for.
  void store.runInQueue(() => store.instrument!.getMission());
  const started = store.start();
  // Gives the start time to begin waiting. "Set" arrives later, yet its commands must still
  // precede START.
  await nextTick();
  setup.mission.salinity.value = 30;
  const setting = open.synchronizer.setChangedSetupForms('mission');
  await inFastTime(Promise.all([setting, started]));
  expect(keywords()).toEqual(['SETMISSION', 'SAVE', 'START']);
});

test('a lost connection does not change the forms', async () => {
  await inFastTime(open.connection.disconnect());
  // Emptied fields would count as changes, so this also shows that the disconnect doesn't clear
  // the forms.
  expect(isChanged()).toBe(false);
});
