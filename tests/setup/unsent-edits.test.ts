// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test } from 'vitest';
import { inFastTime } from '../device/application';
import { connectOtherClient } from '../instrument';
import { openSetup, type OpenSetup } from './setup-connection';

let open: OpenSetup;
let setup: OpenSetup['setup'];
beforeEach(async () => {
  open = await openSetup();
  // The parentheses are required, because a statement that begins with a brace would be parsed as
  // a block. The alias must be renewed here since every test gets a new setup.
  ({ setup } = open);
});
afterEach(() => open.stop());

const UNUSED = 'This measurement does not use your unset changes.';
const DISCARDED = 'The unset changes in the setup were discarded.';
/**
 * Empties the list of notices, so a second call returns just what was added since the first.
 * Notices with other texts are dropped without being checked.
 */
const takeNotices = () => open.notices.splice(0).filter((text) => [UNUSED, DISCARDED].includes(text));
const start = () => inFastTime(open.store.start());
/**
 * The fault applies to one answer, so a later attempt with the same command is no longer refused
 * by it.
 */
const refuse = (command: string) => open.simulator.faults.reply({ command, answer: 'ERROR', times: 1 });

const edits = {
  'a start position': () => (setup.mission.initialLatitude.value = 60),
  'a refused start position': async () => {
    // The refusal must be in place before the form is set. The position then stays in the form as
    // an unset change although the user tried to send it.
    refuse('SETMISSION');
    setup.mission.initialLatitude.value = 60;
    await open.set();
  },
  'a time': () => {
    setup.mission.timeObject = new Date(Date.UTC(2030, 0));
    setup.markClockChanged();
  },
  'an emptied field': () => (setup.mission.salinity.value = null),
};
test.each(Object.entries(edits))(
  '%s that was not set is reported once, at the start or on leaving the setup',
  async (_, edit) => {
    // The same edit goes through both orders. Starting first gives the notice about unused
    // changes, and closing the page afterwards adds none. In the second round the page is closed
    // first, which discards the edit, so the start has nothing left to report.
    await edit();
    await start();
    setup.closePage();
    expect(takeNotices()).toEqual([UNUSED]);
    await inFastTime(open.store.stop());
    setup.openPage();
    await edit();
    setup.closePage();
    await start();
    expect(takeNotices()).toEqual([DISCARDED]);
  },
);

const noEdits = {
  nothing: () => {},
  'settings that are in use, but not saved': async () => {
    // With SAVE refused, the salinity has reached the instrument but would not survive a restart.
    // That is not an unset change.
    refuse('SAVE');
    setup.mission.salinity.value = 30;
    await open.set();
  },
  'settings that are only sent in advanced mode': () => (setup.configuration.usblLeverArmX.value = 3),
  'a clock with an error': async () => {
    open.simulator.talvane.clockOffset = 20_000;
    await inFastTime(open.synchronizer.mission.getDeviceValues());
  },
  'a clock that keeps its own time': () => setup.useComputerTime(false),
  'settings that are being set': () => {
    setup.mission.salinity.value = 30;
    // Deliberately not awaited: the measurement has to start while these settings are still on
    // their way.
    void open.synchronizer.setChangedSetupForms('mission');
  },
};
test.each(Object.entries(noEdits))('%s causes no notice', async (_, prepare) => {
  await prepare();
  await start();
  await inFastTime(open.store.stop());
  setup.closePage();
  expect(takeNotices()).toEqual([]);
});

test('changes can still be set after a measurement that another program has started', async () => {
  setup.mission.salinity.value = 30;
  const other = await connectOtherClient(open.simulator.port);
  other.send('START');
  // The START came from another client, so the application needs some time to notice the
  // measurement by itself.
  await inFastTime(new Promise((resolve) => setTimeout(resolve, 3000)));
  expect(takeNotices()).toEqual([UNUSED]);
  await inFastTime(open.store.stop());
  // The notice about unused changes must leave the edit in the form, so that 30 can still be set
  // and saved after the stop.
  expect(await open.set()).toEqual({ success: true });
  expect(open.valuesOf('MISSION', 'SA').saved).toEqual([30]);
});

test('a disconnect reports the changes that it discards', async () => {
  setup.mission.salinity.value = 30;
  await inFastTime(open.connection.disconnect());
  setup.closePage();
  expect(takeNotices()).toEqual([DISCARDED]);
});

test('what the previous instrument had not saved does not count as a change for a different instrument', async () => {
  const { settings, options } = open.simulator.talvane;
  // Sent directly to the instrument and not saved, so 30 is in use on the first instrument alone.
  // The serial number is changed while disconnected, which makes the simulator a different
  // instrument at the next connect, with a salinity of 12.
  await inFastTime(open.instrument.setMission({ salinity: 30 }));
  await inFastTime(open.connection.disconnect());
  options.serialNumber = 300001;
  settings.preset('MISSION', { SA: 12 });
  await inFastTime(open.connection.connect('network'));
  expect([setup.mission.salinity.value, takeNotices()]).toEqual([12, []]);
});
