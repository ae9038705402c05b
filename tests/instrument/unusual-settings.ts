import type { Value } from './settings-table';
import type { Talvane } from './talvane';

/** Valid values with more decimals than the fields show, and at the limits. An instrument can report 0.0999999 for 0.1. */
const UNUSUAL: Readonly<Record<string, Readonly<Record<string, Value>>>> = {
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
  MAGCAL: { HX: 0.1, HY: -0.1, HZ: 0.0512345, M11: 1.0123456, M13: 0.0001234, M33: 0.9876543 },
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

/** Gives the instrument unusual but valid values in every settings group, in use and saved. */
export function presetUnusualSettings({ settings }: Talvane): void {
  for (const [keyword, values] of Object.entries(UNUSUAL)) settings.preset(keyword, values);
}

/** Returns all settings by "GROUP.PARAMETER", in use and saved. */
export function listSettings({ settings, firmware }: Talvane) {
  const list = (from: typeof settings) =>
    Object.fromEntries(
      from.keywords.flatMap((keyword) =>
        from.get(keyword, []).items.map(([name]) => [`${keyword}.${name}`, from.value(keyword, name)]),
      ),
    );
  return { inUse: list(settings), saved: list(settings.afterRestart(firmware.running)) };
}
