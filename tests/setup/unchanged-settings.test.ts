// @vitest-environment happy-dom
import { afterEach, expect, test } from 'vitest';
import { useAppStore } from '../../src/app';
import { inFastTime } from '../device/application';
import { SERIAL_PACE } from '../device/instrument-connection';
import { listSettings, presetUnusualSettings } from '../instrument/unusual-settings';
import { openSetup, type OpenSetup } from './setup-connection';

let open: OpenSetup;
afterEach(() => open.stop());

/** One change for each command, and the values that the limits of their fields would refuse. */
const expected = {
  'ALTI.DS': 'OFF',
  'AHRS.DS': 'OFF',
  'TRIG.ALTI': 3,
  'BT.DS': 'OFF',
  'BTHW.BW': 25,
  'WT.CURY': 0.5,
  'FASTPRESSURE.DS': 'OFF',
  'IMU.DS': 'OFF',
  'MAG.DS': 'OFF',
  'INST.LED': 'OFF',
  'MISSION.SA': 30,
  'MISSION.BD': 0.1,
  'GNSS.LZ': 2,
  'USBL.LZ': 2,
  'ETH.GATEWAY': '10.0.0.2',
  'CURPROF.DS': 'OFF',
  'CURPROF.BD': 0.1,
  'ADCP.DS': 'OFF',
  'NAV.DS': 'OFF',
};

/**
 * Edits the form values without sending anything. MISSION.BD and CURPROF.BD are in the expected
 * table although they are not assigned here, because the limits of their fields change them. An
 * edit added here needs its own entry in that table.
 */
function changeOneSettingOfEachCommand({ setup }: OpenSetup): void {
  const { mission, configuration, communication } = setup;
  mission.salinity.value = 30;
  configuration.altimeterInterval.value = 3;
  configuration.btBandwidth = 25;
  configuration.currentY.value = 0.5;
  configuration.led = false;
  configuration.gnssLeverArmZ.value = 2;
  configuration.usblLeverArmZ.value = 2;
  communication.gateway = '10.0.0.2';
  // Names are collected from the form itself, so a data stream added later is switched off too and
  // then needs a DS entry in the expected table.
  const streams = Object.keys(configuration).filter((name) => name.endsWith('DataStream'));
  Object.assign(configuration, Object.fromEntries(streams.map((name) => [name, 'Off'])));
}

test.each([
  { firmware: '5.0', pace: undefined },
  { firmware: '4.2', pace: undefined },
  { firmware: '5.0', pace: SERIAL_PACE },
])(
  '"Set" changes only what the user has changed (firmware $firmware, pace $pace)',
  async ({ firmware, pace }) => {
    open = await openSetup({ firmware, serial: pace !== undefined });
    // Some settings, such as a USBL lever arm, are sent in advanced mode alone, so this must be on
    // before the changes are set.
    useAppStore().showAdvanced = true;
    const { talvane } = open.simulator;
    presetUnusualSettings(talvane);
    await inFastTime(open.store.refreshInstrument(), pace);
    // Loading unusual values must not count as an edit, even where a field would refuse them.
    expect(open.synchronizer.hasUnsavedSetupChanges.value).toBe(false);

    const before = listSettings(talvane).inUse;
    changeOneSettingOfEachCommand(open);
    expect(await inFastTime(open.synchronizer.setChangedSetupForms('mission'), pace)).toEqual({
      success: true,
    });
    const after = listSettings(talvane);
    const changes = Object.entries(after.inUse).filter(([path, value]) => value !== before[path]);
    // One table serves both firmwares: paths that the simulated instrument does not list are
    // dropped from the expectation.
    const supported = Object.entries(expected).filter(([path]) => path in before);
    expect(Object.fromEntries(changes)).toEqual(Object.fromEntries(supported));
    // Compares the complete lists, so a setting that is in use but was never saved fails here even
    // if its value is right.
    expect(after.saved).toEqual(after.inUse);
  },
);

test('a setting that a calibration had changed is not sent after a disconnect during the calibration', async () => {
  open = await openSetup();
  const { store, setup, connection, synchronizer, simulator } = open;
  simulator.talvane.settings.preset('AHRS', { DS: 'OFF' });
  await inFastTime(store.refreshInstrument());
  await inFastTime(store.startFieldCalibration());
  await inFastTime(connection.disconnect());
  // The page is closed while disconnected, with the calibration cut off before its end. After the
  // reconnect, the form must not offer the calibration's own change as an edit of the user.
  setup.closePage();
  simulator.talvane.stop();
  await inFastTime(connection.connect('network'));
  expect(synchronizer.hasUnsavedSetupChanges.value).toBe(false);
});
