/*
 * Starts, stops and adjusts measurements on the simulated instrument. The start commands check the
 * firmware version at once but leave the start itself to the answer's `then`. The other commands
 * act directly on the instrument, its settings or the running measurement, and the commands ending
 * in LIM reply with the accepted ranges.
 */
import { diveAt } from '../dive/dive';
import { METERS_PER_DEGREE } from '../dive/dive-records';
import type { MeasurementMode } from '../dive/record-streams';
import { isAtLeast } from '../firmware-version';
import { buildText } from '../records';
import { OK } from './answer';
import { unknownArgument, unknownCommand } from './command-error';
import { argumentOf, chosen, needed, neededNumber, type CommandHandler, type CommandTable } from './handler';

/** Commands that start, change and stop a measurement. */
export const MEASURING: CommandTable = {
  START: starting('standard'),
  STARTSPECTRUM: starting('spectrum', '2.0.0'),
  STARTNOISETEST: starting('noiseTest', '5.0.0'),
  FIELDCAL: starting('fieldCalibration'),
  STOP: (talvane) => {
    talvane.stop();
    return OK;
  },
  TRIG: ({ measurement }) => {
    measurement?.trigger();
    return OK;
  },
  UPDATEWT: updating('WT'),
  APPLYAHRS: updating('AHRS'),
  APPLYNAV: updating('NAV'),
  APPLYTAG: (talvane, command) => {
    const name = needed(command, 'NAME');
    // NAME is required even when nothing is measured, but the tag is delivered only while a mode
    // is active.
    if (talvane.mode) talvane.deliver(buildText(`TAG,NAME="${name}"`), 'ON');
    return OK;
  },
  /** Moves the dive so that the vehicle is now at the given position. */
  UPDATEPOS: (talvane, command) => {
    // Without LAT nothing moves and the reply is still OK. With LAT, LONG becomes mandatory.
    if (argumentOf(command, 'LAT') === undefined) return OK;
    const [latitude, longitude] = [neededNumber(command, 'LAT'), neededNumber(command, 'LONG')];
    const { north, east } = diveAt(talvane.measurement?.seconds ?? 0);
    const degreeOfLongitude = METERS_PER_DEGREE * Math.cos((latitude * Math.PI) / 180);
    // The origin is the given position minus the way travelled so far. At latitude 60 a degree of
    // longitude is 55,660 m, so 556.6 m east puts the origin 0.01 degrees further west.
    // `insRecord` adds the same way back.
    talvane.origin = {
      latitude: latitude - north / METERS_PER_DEGREE,
      longitude: longitude - east / degreeOfLongitude,
    };
    return OK;
  },
  UPDATEWTLIM: ({ settings }, command) => ({ lines: [settings.limits('WT', command.arguments)] }),
  // The TYPE argument is fixed here, so arguments of the command have no influence.
  APPLYAHRSLIM: ({ settings }) => ({ lines: [settings.limits('AHRS', [{ name: 'TYPE' }])] }),
  APPLYNAVLIM: ({ settings }) => ({ lines: [settings.limits('NAV', [{ name: 'USEWT' }])] }),
  UPDATEPOSLIM: (_, command) =>
    chosen(command, [
      ...['X', 'Y', 'DX', 'DY'].map((argument) => [argument, '([-99999;99999])'] as const),
      ['LONG', '([-180;180])'],
      ['LAT', '([-90;90])'],
    ]),
  MERAVOCMD: (talvane, { arguments: [action] }) => {
    const state = /^GENERATE_BT_(ON|OFF)$/.exec(action?.name ?? '')?.[1];
    if (!state) throw unknownArgument(action?.name ?? '');
    talvane.bottomAlwaysFound = state === 'ON';
    return OK;
  },
};

/**
 * Older firmware refuses the keyword as unknown: STARTNOISETEST needs 5.0.0, so 4.0.0 rejects it
 * before any measurement is touched.
 */
function starting(mode: MeasurementMode, since = '1.0.0'): CommandHandler {
  return (talvane, { keyword }) => {
    if (!isAtLeast(talvane.firmware.running, since)) throw unknownCommand(keyword);
    return { then: () => talvane.start(mode) };
  };
}

function updating(group: string): CommandHandler {
  return ({ settings }, command) => {
    settings.set(group, command.arguments);
    return OK;
  };
}
