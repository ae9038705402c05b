/*
 * Answers queries about the instrument's identity, versions, last error and network address, and
 * reads or sets its clock. Queries list their values in a fixed order, which is also the order of
 * the reply when the command names no arguments. The running firmware version decides which fields
 * and commands exist, so the same query can differ before and after an update.
 */
import { isAtLeast } from '../firmware-version';
import type { Talvane } from '../talvane';
import { OK } from './answer';
import { CommandError, invalidValue, unknownCommand } from './command-error';
import { clockText } from './command-text';
import { needed, values, type CommandTable, type Named } from './handler';

/** Commands for the instrument's identity, versions and clock. */
export const IDENTITY: CommandTable = {
  ID: ({ options }, command) =>
    values(command, [
      ['STR', options.name],
      ['SN', options.serialNumber],
    ]),
  GETFW: (talvane, command) => values(command, firmwareValues(talvane)),
  GETHW: ({ firmware }, command) =>
    values(command, [
      ['DIGITAL', 'C'],
      ['ANALOG', 'B'],
      ...(isAtLeast(firmware.running, '5.0.0') ? ([['IMU', 2]] as const) : []),
    ]),
  GETPROD: (_, command) =>
    values(command, [
      ['CALV', 2],
      ['IMPRV', 1],
      ['H', 1],
      ['T', 3],
      ['C', 1],
      ['PS', 2],
      ['DR', 1000],
    ]),
  GETERROR: ({ lastError }, command) =>
    values(command, [
      ['NUM', lastError.number],
      ['STR', lastError.message],
      ['LIM', lastError.limits],
    ]),
  // Firmware below this version replies as if the keyword did not exist.
  READIP: ({ firmware, settings }, command) => {
    if (!isAtLeast(firmware.running, '1.0.0-49')) throw unknownCommand(command.keyword);
    return values(command, [
      ['IP', settings.text('ETH', 'IP')],
      ['NETMASK', settings.text('ETH', 'NETMASK')],
      ['GATEWAY', settings.text('ETH', 'GATEWAY')],
      ['LEASETIME', 86400],
    ]);
  },
  // `now` gives nothing while no time is set, and the query then fails instead of replying with an
  // empty text.
  GETCLOCKSTR: (talvane, command) => {
    const now = talvane.now();
    if (!now) throw new CommandError(130, 'System clock is not set');
    return values(command, [['TIME', clockText(now)]]);
  },
  // The text is read as UTC. What is kept is the distance to the simulated clock, so the time goes
  // on running with it: a parsed time of 5000 while the clock shows 2000 stores 3000.
  SETCLOCKSTR: (talvane, command) => {
    const text = needed(command, 'TIME');
    const time = Date.parse(`${text.replace(' ', 'T')}Z`);
    if (text !== '' && Number.isNaN(time)) throw invalidValue('TIME', 'yyyy-MM-dd HH:mm:ss');
    // The application can send an empty text, which makes this instrument forget the time.
    talvane.clockOffset = text === '' ? null : time - talvane.clock.now();
    return OK;
  },
};

/** Old firmware replies without the field EXTRA, so the positions of all later fields change. */
function firmwareValues({ firmware }: Talvane): Named {
  const { major, minor, patch, build } = firmware.running;
  const { version, minor: dvlMinor, boot, fpga } = firmware.dvl;
  // BUILD is the fifth value without this field and the sixth with it. Asking for EXTRA by name on
  // older firmware is an unknown argument.
  const extra: Named = isAtLeast(firmware.running, '4.0.0') ? [['EXTRA', '']] : [];
  return [
    ['STR', `${major}.${minor}.${patch}`],
    ['MAJOR', major],
    ['MINOR', minor],
    ['PATCH', patch],
    ...extra,
    ['BUILD', build],
    ['HASH', '5f1c9e2a'],
    ['DVLFW', version],
    ['DVLMINOR', dvlMinor],
    ['DVLBOOT', boot],
    ['DVLFPGA', fpga],
  ];
}
