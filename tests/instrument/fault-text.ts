/*
 * Turns one fault text, such as "noise=20" or "GETBT=delay:250", into a change of the given Faults
 * object. The part before the first equals sign decides the path: a name in SWITCHES sets a
 * property or calls a method on Faults, while a command keyword or * adds a fault through
 * faults.reply. Texts that fit neither path throw before anything is changed.
 */
import type { Faults, ReplyFault } from './faults';

/** Faults that are not tied to the reply to one command, by their names on the command line. */
const SWITCHES: Readonly<Record<string, (faults: Faults, value: number) => void>> = {
  // A switch without a value receives 0, so the number after || is the default for both "pieces"
  // and "pieces=0". The factor 50 in slow-dvl-update spreads N seconds over 20 steps of 5 percent:
  // 300 seconds give 15,000 ms per step.
  pieces: (faults, value) => (faults.pieceSize = value || 1),
  // There is no default here because 0 has a meaning of its own: "delay=0" removes the delay
  // again, as "rate=0" removes the speed limit.
  delay: (faults, value) => (faults.delayMs = value),
  interval: (faults, value) => (faults.deliveryIntervalMs = value || 16),
  rate: (faults, value) => (faults.bytesPerSecond = value),
  // Null, not 0, is the state without this fault, so "cut" alone still sets an amount of 0 bytes.
  cut: (faults, value) => (faults.cutAfterBytes = value),
  noise: (faults, value) => (faults.noiseBytes = value || 20),
  'opening-noise': (faults, value) => (faults.openingNoiseBytes = value || 1),
  'unfinished-log': (faults, value) => (faults.unfinishedLogBytes = value || 100_000),
  'unfinished-command': (faults, value) => (faults.unfinishedCommandMs = (value || 14) * 1000),
  'boot-message': (faults) => (faults.damagesBootMessage = true),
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
  'slow-dvl-update': (faults, value) => (faults.dvlUpdateStepMs = (value || 300) * 50),
  'new-firmware-fails': (faults) => (faults.newFirmwareFails = true),
  'stays-away': (faults) => (faults.staysAway = true),
  'refuse-login': (faults) => (faults.refuseLogin = true),
  'dead-doppler-unit': (faults) => faults.loseDopplerUnit(),
  'changing-latitude': (faults, value) => (faults.latitudeStepMs = value || 1),
};

/** Faults of a single reply that have an amount. */
const AMOUNTS: Readonly<Record<string, keyof ReplyFault>> = {
  delay: 'delayMs',
  cut: 'cutAfterBytes',
  silent: 'silentAfterBytes',
  slow: 'bytesPerSecond',
};

/**
 * This text is not derived from SWITCHES, AMOUNTS or the patterns in addFault, so a new fault or a
 * changed default must be entered here by hand.
 */
export const FAULT_HELP = `  pieces=N               sends everything in pieces of N bytes
  delay=MS               sends everything MS milliseconds late
  interval=MS            delivers everything in one piece every MS milliseconds, as USB serial adapters do (16)
  rate=N                 limits the speed to N bytes per second
  cut=N                  closes the connection after N more bytes
  noise=N                sends N bytes of noise before each record
  opening-noise=N        sends N bytes of noise when the serial port is opened
  unfinished-log=N       sends N bytes of a log when the serial port is opened the next time, as after a reload
  unfinished-command=N   is busy for N more seconds when the serial port is opened the next time, then sends OK
  boot-message           the boot message on the serial line has one wrong byte
  held-up                holds back everything until "clear", then sends it all together
  no-records             measures but sends no records
  last-record            cuts off the end of a measurement's last record
  data-checksum=N        every Nth record has a wrong data checksum
  header-checksum=N      every Nth record has a wrong header checksum
  foreign-number=N       every Nth record of a class has a different serial number, with correct checksums
  damaged-parts=N        every Nth part of a downloaded recording has a changed, lost or repeated byte
  transfer-checksum=N    the next N file parts, memory dumps or DVL logs have a wrong checksum
  dvl-update=N           the DVL firmware upgrade fails at N percent
  slow-dvl-update=N      writing the DVL firmware takes N seconds
  new-firmware-fails     new main firmware doesn't start, and the instrument returns to the previous version
  stays-away             doesn't respond after a restart
  too-many-connections   refuses new connections to the command port
  refuse-login           refuses every login
  dead-doppler-unit      doesn't reply to commands that read the DVL's settings
  changing-latitude=MS   the latitude in the settings changes by itself every MS milliseconds
  KEYWORD=REPLY          replies to this command with ERROR, CONFIRM, CRITICAL SYSTEM ERROR or any text
  KEYWORD=none           sends no reply to this command
  KEYWORD=lost           sends no reply the next time, then replies again
  KEYWORD=split          receives the command as two lines the next time, and refuses both
  KEYWORD=delay:MS       sends the reply MS milliseconds late
  KEYWORD=cut:N          closes the connection after the first N bytes of the reply
  KEYWORD=silent:N       sends only the first N bytes of the reply
  KEYWORD=slow:N         sends the reply at N bytes per second
  KEYWORD=digit:NAME     sends a wrong digit in this parameter of the reply
  KEYWORD=misread:NAME   receives a wrong digit in this parameter the next time, and accepts it
                         (use * instead of a keyword for every command)`;

export function addFault(faults: Faults, text: string): void {
  // Only the first equals sign separates, so a reply text may contain more of them: "GETBT=A=B"
  // gives the value "A=B".
  const equals = text.indexOf('=');
  const name = equals < 0 ? text : text.slice(0, equals);
  const value = equals < 0 ? '' : text.slice(equals + 1);
  const turnOn = SWITCHES[name];
  if (turnOn) {
    // Digits only, so signs and fractions are refused. An empty value passes and becomes 0.
    // Switches that take no amount ignore the number: "held-up=0" still turns the fault on.
    if (!/^\d*$/.test(value)) throw new Error(`Not a number: ${text}`);
    turnOn(faults, Number(value));
    return;
  }
  // Keywords must be in capitals, which keeps them apart from the lowercase switch names. An empty
  // value is refused here; no reply at all is written as "none".
  if (!/^(\*|[A-Z_0-9]+)$/.test(name) || value === '') throw new Error(`Unknown fault: ${text}`);
  // An undefined command matches every keyword in takeReply, which uses the first matching fault
  // in the order of adding. A lasting * fault therefore hides those added after it.
  const command = name === '*' ? undefined : name;
  // For "delay:250", kind is "delay" and amount "250", which ends as delayMs: 250. Without a
  // match, kind stays empty, AMOUNTS has no entry for it, and the later cases are tried.
  const [, kind = '', amount] = /^(delay|cut|silent|slow):(\d+)$/.exec(value) ?? [];
  const field = AMOUNTS[kind];
  const [, damage, parameter] = /^(digit|misread):([A-Z\d]+)$/.exec(value) ?? [];
  // Faults without times last until clear, while those with times: 1 are removed by the first
  // takeReply that returns them. The last case accepts any remaining text as the literal reply, so
  // a malformed "delay:abc" is sent as the answer instead of being refused.
  if (field) faults.reply({ command, [field]: Number(amount) });
  else if (damage === 'digit') faults.reply({ command, damagedParameter: parameter });
  else if (damage === 'misread') faults.reply({ command, misreadParameter: parameter, times: 1 });
  else if (value === 'split') faults.reply({ command, isSplit: true, times: 1 });
  else if (value === 'lost') faults.reply({ command, answer: '', times: 1 });
  else faults.reply({ command, answer: value === 'none' ? '' : value });
}
