// @vitest-environment happy-dom
import { afterEach, expect, test } from 'vitest';
import { useAppStore } from '../../src/app';
import { inFastTime } from '../device/application';
import { SERIAL_PACE } from '../device/instrument-connection';
import { openSetup, type OpenSetup } from './setup-connection';

let open: OpenSetup;
afterEach(() => open.stop());

type Values = Readonly<Record<string, string | number>>;

/** Valid values with more decimals than the fields show, and at the limits. An instrument can report 0.0999999 for 0.1. */
const unusual: Readonly<Record<string, Values>> = {
  ALTI: { PL: -100, DS: 'DATA' },
  AHRS: { FREQ: 12.5, MODE: 2, TYPE: 'DR' },
  TRIG: { SRC: 'COMMAND', FREQ: 7.96, ALTI: 0, CP: 20 },
  BT: { MODE: 'FAST_ACQ', VR: 10.9876, WT: 'OFF', PL: -19.96, PLMODE: 'USER', BW: 'NARROW', WTFOMTH: 0.0123 },
  BTHW: { EN: 1, BW: 6.25 },
  WT: { MODE: 'ESTCUR', CURX: -9.96, CURY: 0.04, CURZ: 1e-7 },
  FASTPRESSURE: { SR: 30, DS: 'CMD' },
  IMU: { DS: 'DATA' },
  MAG: { METHOD: 'WMM' },
  INST: { TYPE: 'SENSORS', ROTXY: 12.345, ROTYZ: -0.05, ROTXZ: 179.99 },
  MISSION: {
    POFF: 10.1325,
    LONG: -179.99999999999,
    LAT: 9999,
    DECL: -1.005,
    RANGE: 2.04,
    BD: 0.0999999,
    SV: 1481.23,
  },
  GNSS: { LX: 3.005, LY: -19.999, ROTXY: -179.96 },
  USBL: { LX: 0.001, LY: 20, LONG: 10.12345678912, LAT: -90 },
  ETH: { IPMETHOD: 'STATIC', IP: '10.0.0.1', PASSWORD: 'secret' },
  CURPROF: { RANGE: 29.96, CS: 0.25, BD: 0.0999999, COORD: 'BEAM', PL: -0.04 },
  ADCP: { COORD: 'NED', MODE: 0, MAPBINS: 0 },
  NAV: { FREQ: 33.3, USEWT: 'OFF' },
};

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
  const streams = Object.keys(configuration).filter((name) => name.endsWith('DataStream'));
  Object.assign(configuration, Object.fromEntries(streams.map((name) => [name, 'Off'])));
}

/** Returns all settings of the simulated instrument by "GROUP.PARAMETER", in use and saved. */
function readInstrument({ simulator: { talvane } }: OpenSetup) {
  const { settings, firmware } = talvane;
  const [inUse, saved] = [settings, settings.afterRestart(firmware.running)].map((from) =>
    Object.fromEntries(
      from.keywords.flatMap((keyword) =>
        from.get(keyword, []).items.map(([name]) => [`${keyword}.${name}`, from.value(keyword, name)]),
      ),
    ),
  );
  return { inUse, saved };
}

test.each([
  { firmware: '5.0', pace: undefined },
  { firmware: '4.2', pace: undefined },
  { firmware: '5.0', pace: SERIAL_PACE },
])(
  '"Set" changes only what the user has changed (firmware $firmware, pace $pace)',
  async ({ firmware, pace }) => {
    open = await openSetup({ firmware, serial: pace !== undefined });
    useAppStore().showAdvanced = true;
    const { settings } = open.simulator.talvane;
    for (const [keyword, values] of Object.entries(unusual)) settings.preset(keyword, values);
    await inFastTime(open.store.refreshInstrument(), pace);
    expect(open.synchronizer.hasUnsavedSetupChanges.value).toBe(false);

    const before = readInstrument(open).inUse;
    changeOneSettingOfEachCommand(open);
    expect(await inFastTime(open.synchronizer.setChangedSetupForms('mission'), pace)).toEqual({
      success: true,
    });
    const after = readInstrument(open);
    const changes = Object.entries(after.inUse).filter(([path, value]) => value !== before[path]);
    const supported = Object.entries(expected).filter(([path]) => path in before);
    expect(Object.fromEntries(changes)).toEqual(Object.fromEntries(supported));
    expect(after.saved).toEqual(after.inUse);
  },
);
