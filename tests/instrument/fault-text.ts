import type { Faults, ReplyFault } from './faults';

/** Faults that hold for everything, as they are written on the command line. */
const SWITCHES: Readonly<Record<string, (faults: Faults, value: number) => void>> = {
  pieces: (faults, value) => (faults.pieceSize = value || 1),
  delay: (faults, value) => (faults.delayMs = value),
  rate: (faults, value) => (faults.bytesPerSecond = value),
  cut: (faults, value) => (faults.cutAfterBytes = value),
  noise: (faults, value) => (faults.noiseBytes = value || 20),
  'data-checksum': (faults, value) => (faults.wrongDataChecksumEvery = value || 1),
  'header-checksum': (faults, value) => (faults.wrongHeaderChecksumEvery = value || 1),
  'foreign-number': (faults, value) => (faults.foreignSerialNumberEvery = value || 1),
  'transfer-checksum': (faults, value) => (faults.wrongTransferChecksums = value || 1),
  'held-up': (faults) => (faults.isHeldUp = true),
  'no-records': (faults) => (faults.withholdsRecords = true),
  'last-record': (faults) => (faults.cutsLastRecord = true),
  'too-many-connections': (faults) => (faults.tooManyConnections = true),
  'damaged-parts': (faults, value) => (faults.damagedPartEvery = value || 1),
  'dvl-update': (faults, value) => (faults.dvlUpdateFailsAt = value),
  'new-firmware-fails': (faults) => (faults.newFirmwareFails = true),
  'stays-away': (faults) => (faults.staysAway = true),
  'refuse-login': (faults) => (faults.refuseLogin = true),
  'dead-doppler-unit': (faults) => faults.loseDopplerUnit(),
};

/** Faults of one answer that have an amount. */
const AMOUNTS: Readonly<Record<string, keyof ReplyFault>> = {
  delay: 'delayMs',
  cut: 'cutAfterBytes',
  silent: 'silentAfterBytes',
  slow: 'bytesPerSecond',
};

export const FAULT_HELP = `  pieces=N               everything is sent in pieces of N bytes
  delay=MS               everything sent arrives later
  rate=N                 the line carries N bytes a second
  cut=N                  after N more bytes the link closes
  noise=N                N bytes of noise before each record
  held-up                everything waits until "clear", and comes at once then
  no-records             it measures without a word
  last-record            the last record of a measurement loses its end
  data-checksum=N        each N-th record has a wrong data checksum
  header-checksum=N      each N-th record has a wrong header checksum
  foreign-number=N       each N-th record of a class has another serial number, and correct checksums
  damaged-parts=N        each N-th part of a recording arrives with a byte changed, lost or doubled
  transfer-checksum=N    the next N file parts, memory dumps or DVL logs have a wrong checksum
  dvl-update=N           the programming of the Doppler unit fails at N percent
  new-firmware-fails     new main firmware doesn't boot, and the previous one comes back
  stays-away             an instrument that restarts doesn't come back
  too-many-connections   new command connections are turned away
  refuse-login           no login is good enough
  dead-doppler-unit      no question about the Doppler unit's settings is answered
  KEYWORD=ANSWER         that command is answered ERROR, CONFIRM, CRITICAL SYSTEM ERROR or any text
  KEYWORD=none           ... not at all
  KEYWORD=lost           ... not at all the next time
  KEYWORD=delay:MS       ... later
  KEYWORD=cut:N          ... with the first N bytes of its answer, then the link closes
  KEYWORD=silent:N       ... with the first N bytes of its answer, and then not at all
  KEYWORD=slow:N         ... with N bytes a second
                         (* in place of a keyword: every command)`;

export function addFault(faults: Faults, text: string): void {
  const equals = text.indexOf('=');
  const name = equals < 0 ? text : text.slice(0, equals);
  const value = equals < 0 ? '' : text.slice(equals + 1);
  const turnOn = SWITCHES[name];
  if (turnOn) {
    if (!/^\d*$/.test(value)) throw new Error(`Not a number: ${text}`);
    turnOn(faults, Number(value));
    return;
  }
  if (!/^(\*|[A-Z_0-9]+)$/.test(name) || value === '') throw new Error(`Not a fault: ${text}`);
  const command = name === '*' ? undefined : name;
  const [, kind = '', amount] = /^(delay|cut|silent|slow):(\d+)$/.exec(value) ?? [];
  const field = AMOUNTS[kind];
  if (field) faults.reply({ command, [field]: Number(amount) });
  else if (value === 'lost') faults.reply({ command, answer: '', times: 1 });
  else faults.reply({ command, answer: value === 'none' ? '' : value });
}
