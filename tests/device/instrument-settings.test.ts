import { expect, test } from 'vitest';
import { inFastTime } from './application';
import { connectToSimulator } from './instrument-connection';

type Group =
  | 'Altimeter'
  | 'Ahrs'
  | 'FieldCal'
  | 'Trigger'
  | 'BottomTrack'
  | 'BottomTrackHardware'
  | 'WaterTrack'
  | 'FastPressure'
  | 'Imu'
  | 'Magnetometer'
  | 'MagnetometerCalibration'
  | 'Instrument'
  | 'Mission'
  | 'Gnss'
  | 'Usbl'
  | 'Ethernet'
  | 'CurrentProfile'
  | 'Adcp'
  | 'Nav';

interface Write {
  readonly group: Group;
  readonly settings: object;
  /** The keyword that arrives at the instrument. */
  readonly keyword: string;
  readonly arrives: Readonly<Record<string, string | number>>;
  /** The firmware versions that have the group. */
  readonly firmware?: readonly string[];
}

const writes: readonly Write[] = [
  { group: 'Altimeter', settings: { powerLevel: -100 }, keyword: 'ALTI', arrives: { PL: -100 } },
  { group: 'Ahrs', settings: { mode: 2, type: 'DR' }, keyword: 'AHRS', arrives: { MODE: 2, TYPE: 'DR' } },
  { group: 'FieldCal', settings: { mode: 1 }, keyword: 'FIELDCAL', arrives: { MODE: 1 } },
  {
    group: 'Trigger',
    settings: { internalFrequency: 8, currentProfileInterval: 20 },
    keyword: 'TRIG',
    arrives: { FREQ: 8, CP: 20 },
  },
  {
    group: 'BottomTrackHardware',
    settings: { enable: true, bandwidth: 6.25 },
    keyword: 'BTHW',
    arrives: { EN: 1, BW: 6.25 },
    firmware: ['4.2'],
  },
  { group: 'WaterTrack', settings: { currentX: -0.5 }, keyword: 'WT', arrives: { CURX: -0.5 } },
  {
    group: 'FastPressure',
    settings: { samplingRate: 30 },
    keyword: 'FASTPRESSURE',
    arrives: { SR: 30 },
    firmware: ['4.2', '5.0'],
  },
  { group: 'Imu', settings: { dataStream: 'OFF' }, keyword: 'IMU', arrives: { DS: 'OFF' } },
  { group: 'Magnetometer', settings: { method: 'WMM' }, keyword: 'MAG', arrives: { METHOD: 'WMM' } },
  {
    group: 'MagnetometerCalibration',
    settings: { hardIronX: -0.25, magnetometerMatrix33: 1.5 },
    keyword: 'MAGCAL',
    arrives: { HX: -0.25, M33: 1.5 },
  },
  {
    group: 'Instrument',
    settings: { mode: 'SENSORS', led: 'OFF' },
    keyword: 'INST',
    arrives: { TYPE: 'SENSORS', LED: 'OFF' },
  },
  {
    group: 'Mission',
    settings: { salinity: 0, range: 30 },
    keyword: 'MISSION',
    arrives: { SA: 0, RANGE: 30 },
  },
  { group: 'BottomTrack', settings: { mode: 'FAST_ACQ' }, keyword: 'BT', arrives: { MODE: 'FAST_ACQ' } },
  { group: 'Gnss', settings: { leverArmZ: -2.5 }, keyword: 'GNSS', arrives: { LZ: -2.5 }, firmware: ['5.0'] },
  { group: 'Usbl', settings: { latitude: 9999 }, keyword: 'USBL', arrives: { LAT: 9999 }, firmware: ['5.0'] },
  {
    group: 'Ethernet',
    settings: { ipMethod: 'STATIC', password: 'Deep Sea' },
    keyword: 'ETH',
    arrives: { IPMETHOD: 'STATIC', PASSWORD: 'Deep Sea' },
  },
  { group: 'CurrentProfile', settings: { cellSize: 0.5 }, keyword: 'CURPROF', arrives: { CS: 0.5 } },
  {
    group: 'Adcp',
    settings: { coordinateSystem: 'NED' },
    keyword: 'ADCP',
    arrives: { COORD: 'NED' },
    firmware: ['4.2', '5.0'],
  },
  {
    group: 'Nav',
    settings: { useWaterTrack: 'OFF' },
    keyword: 'NAV',
    arrives: { USEWT: 'OFF' },
    firmware: ['4.0', '4.2', '5.0'],
  },
];

const configKey = (group: Group) =>
  group === 'Trigger' ? 'trig' : ((group[0].toLowerCase() + group.slice(1)) as 'ahrs');

/** The reads after connecting, in their order. The Ethernet settings contain a password. */
const firstReads = {
  '1.0':
    'ID ID,STR,SN GETFW GETFW GETHW,DIGITAL,ANALOG GETALTI GETAHRS GETFIELDCAL,MODE GETTRIG GETBT GETWT GETIMU GETMAG GETMAGEXTRA,CS GETMAGCAL GETINST GETMISSION GETETH GETHW GETFW GETCURPROF GETNAV GETERROR READIP GETCLOCKSTR',
  '4.0':
    'ID ID,STR,SN GETFW GETHW,DIGITAL,ANALOG GETALTI GETAHRS GETFIELDCAL,MODE GETTRIG GETBT GETWT GETFASTPRESSURE GETIMU GETMAG GETMAGEXTRA,CS GETMAGCAL GETINST GETMISSION GETETH GETHW GETFW GETCURPROF GETNAV READIP GETCLOCKSTR',
  '4.2':
    'ID ID,STR,SN GETFW GETHW,DIGITAL,ANALOG GETALTI GETAHRS GETFIELDCAL,MODE GETTRIG GETBT GETBTHW GETWT GETFASTPRESSURE GETIMU GETMAG GETMAGEXTRA,CS GETMAGCAL GETINST GETMISSION GETETH GETHW GETFW GETCURPROF GETADCP GETNAV READIP GETCLOCKSTR',
  '5.0':
    'ID ID,STR,SN GETFW GETHW,DIGITAL,ANALOG,IMU GETALTI GETAHRS GETFIELDCAL,MODE GETTRIG GETBT GETWT GETFASTPRESSURE GETSPECTRUM,BW GETIMU GETMAG GETMAGEXTRA,CS GETMAGCAL GETINST GETMISSION GETGNSS GETUSBL GETETH GETHW GETFW GETCURPROF GETADCP GETNAV READIP GETCLOCKSTR',
};

test.each(Object.entries(firstReads))(
  'all settings of a Talvane %s are read and written',
  async (firmware, reads) => {
    const { simulator, instrument, store, stop } = await connectToSimulator({ firmware });
    expect(simulator.commands.filter(Boolean).join(' ')).toBe(reads);
    expect(store.fwVersion?.fwMajorVersion).toBe(Number(firmware[0]));
    expect(store.id).toMatchObject({ instrumentName: 'Talvane1000', serialNumberString6: '300000' });
    expect(instrument.config.clockAsString?.time).toMatch(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/);

    for (const { group, settings, keyword, arrives, firmware: having } of writes) {
      if (having && !having.includes(firmware)) continue;
      const before = instrument.config[configKey(group)];
      const write = instrument[`set${group}`] as (settings: object) => Promise<unknown>;
      expect(await inFastTime(write(settings)), group).toBe(true);
      for (const [argument, value] of Object.entries(arrives)) {
        expect(simulator.talvane.settings.value(keyword, argument), `${keyword} ${argument}`).toBe(value);
      }
      const after = instrument.config[configKey(group)];
      expect(after).toEqual({ ...before, ...settings });
      expect(await inFastTime<unknown>(instrument[`get${group}`]())).toEqual(after);
    }
    await stop();
  },
);
