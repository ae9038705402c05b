import { joinBytes } from './bytes';

/** A fault in a command or in the reply to it. */
export interface ReplyFault {
  /** Keyword of the affected command. Undefined for every command. */
  command?: string;
  /** Number of affected replies. Undefined for all replies until `clear`. */
  times?: number;
  /**
   * Sent instead of the reply, and the command is not executed: ERROR, CONFIRM, CRITICAL SYSTEM ERROR or any
   * text. An empty text means no reply at all.
   */
  answer?: string;
  /** The reply is sent this much later. */
  delayMs?: number;
  /** The connection closes after this many bytes of the reply. */
  cutAfterBytes?: number;
  /** Only this many bytes of the reply are sent. The connection stays open. */
  silentAfterBytes?: number;
  /** The reply is sent at this speed. */
  bytesPerSecond?: number;
  /** One bit of this parameter's value is wrong in the plain reply: 35 becomes 25. */
  damagedParameter?: string;
  /** The same in the command, which is executed with the wrong value. A checksum in the command reveals the damage. */
  misreadParameter?: string;
  /** One wrong bit turns an M of the command into a line end: the instrument receives two lines, and refuses both. */
  isSplit?: boolean;
}

/** The main unit passes these commands on to the Doppler unit, and waits for its reply. */
const DOPPLER_QUERIES = ['GETALTI', 'GETBT', 'GETBTHW', 'GETWT', 'GETCURPROF', 'GETADCP'];

/** Damage on a bad line: one byte is changed, lost or repeated. */
const DAMAGES = [
  (bytes: Uint8Array, at: number) => bytes.map((byte, index) => (index === at ? byte ^ 1 : byte)),
  (bytes: Uint8Array, at: number) => joinBytes([bytes.subarray(0, at), bytes.subarray(at + 1)]),
  (bytes: Uint8Array, at: number) => joinBytes([bytes.subarray(0, at), bytes.subarray(Math.max(0, at - 1))]),
];

/** All faults of the instrument. They can be changed at any time, and affect everything that is sent afterwards. */
export class Faults {
  /** Everything is sent in pieces of this many bytes; 0: in one piece. */
  pieceSize = 0;
  /** Everything arrives this much later; Infinity: never, as with an unplugged cable. */
  delayMs = 0;
  /** Everything is delivered at this interval, in one piece. USB serial adapters use 16 ms. 0: immediately. */
  deliveryIntervalMs = 0;
  #isHeldUp = false;
  /** Called when data is no longer held up. */
  readonly #releases = new Set<() => void>();
  /** Maximum speed of each connection; 0: no limit. */
  bytesPerSecond = 0;
  /** The connection that sends this many more bytes is closed after the last of them. Then the fault ends. */
  cutAfterBytes: number | null = null;
  /** New connections to the command port are refused with "Too many connections". */
  tooManyConnections = false;
  /** Every login is refused. */
  refuseLogin = false;
  /** The instrument measures but sends no records, as if its streams were off or it were waiting for triggers. */
  withholdsRecords = false;
  /** The end of a measurement's last record is lost, so the bytes after it look like the missing end. */
  cutsLastRecord = false;
  /** Number of noise bytes that arrive when the serial port is opened, as with some USB converters. */
  openingNoiseBytes = 0;
  /**
   * The next program that opens the serial port first receives this many bytes of a log, which the program before it has
   * requested. Commands have to wait.
   */
  unfinishedLogBytes = 0;
  /**
   * When the next program opens the serial port, the instrument is still busy for this time with a command of the program
   * before it. Then it sends OK, and answers the commands that have arrived in the meantime.
   */
  unfinishedCommandMs = 0;
  /** The boot message on the serial line has one wrong byte. */
  damagesBootMessage = false;
  /** The latitude in the settings changes by itself after this time; 0: never. */
  latitudeStepMs = 0;
  /** Number of noise bytes before each record. */
  noiseBytes = 0;
  /** Every nth record has a wrong checksum of its data or its header; 0: none. */
  wrongDataChecksumEvery = 0;
  wrongHeaderChecksumEvery = 0;
  /** Every nth record of a class contains a different serial number, with correct checksums; 0: none. */
  foreignSerialNumberEvery = 0;
  /** Number of the next file parts, memory dumps or DVL logs that have a wrong checksum. */
  wrongTransferChecksums = 0;
  /** Every nth part of a recording is damaged: a byte is changed, lost or repeated, in turn; 0: none. */
  damagedPartEvery = 0;
  /** Sent instead of the OK that ends an upload. */
  uploadAnswer: string | null = null;
  /** The firmware upgrade of the Doppler unit ends with FAIL at this percentage. */
  dvlUpdateFailsAt: number | null = null;
  /** Time to write 5 percent of the Doppler unit's firmware. The real instrument takes minutes for all of it. */
  dvlUpdateStepMs = 50;
  /** The new main firmware doesn't start, and the instrument returns to the previous version. */
  newFirmwareFails = false;
  /** The instrument doesn't respond after a restart. */
  staysAway = false;
  /** Keywords of all commands whose replies had a fault. */
  readonly faultyCommands = new Set<string>();
  private replies: ReplyFault[] = [];
  private partCount = 0;

  /** Simulates a network that stands still: everything waits, and arrives together at the end of the fault. */
  get isHeldUp(): boolean {
    return this.#isHeldUp;
  }

  set isHeldUp(isHeldUp: boolean) {
    this.#isHeldUp = isHeldUp;
    if (!isHeldUp) for (const release of this.#releases) release();
  }

  /** @param release called when data is no longer held up */
  onRelease(release: () => void): void {
    this.#releases.add(release);
  }

  /** Adds a fault to replies: `faults.reply({ command: 'GETBT', answer: 'ERROR', times: 1 })`. */
  reply(fault: ReplyFault): void {
    this.replies.push({ ...fault });
  }

  /** The Doppler unit no longer replies. Everything else works. */
  loseDopplerUnit(): void {
    for (const command of DOPPLER_QUERIES) this.reply({ command, answer: '' });
  }

  clear(): void {
    Object.assign(this, new Faults(), { faultyCommands: this.faultyCommands });
    this.isHeldUp = false;
  }

  takeUnfinishedLog(): number {
    const length = this.unfinishedLogBytes;
    this.unfinishedLogBytes = 0;
    return length;
  }

  takeUnfinishedCommand(): number {
    const ms = this.unfinishedCommandMs;
    this.unfinishedCommandMs = 0;
    return ms;
  }

  takeWrongTransferChecksum(): boolean {
    return this.wrongTransferChecksums > 0 && this.wrongTransferChecksums-- > 0;
  }

  damagePart(bytes: Uint8Array): Uint8Array {
    this.partCount++;
    if (this.damagedPartEvery === 0 || this.partCount % this.damagedPartEvery !== 0) return bytes;
    const damage = DAMAGES[(this.partCount / this.damagedPartEvery) % DAMAGES.length]!;
    return damage(bytes, Math.floor(bytes.length / 2));
  }

  /** Returns the fault for the reply to this command, and counts it down. */
  takeReply(keyword: string): ReplyFault | undefined {
    const fault = this.replies.find(({ command }) => !command || command.toUpperCase() === keyword);
    if (fault) this.faultyCommands.add(keyword);
    if (fault?.times !== undefined && --fault.times <= 0) {
      this.replies.splice(this.replies.indexOf(fault), 1);
    }
    return fault;
  }
}
