import { joinBytes } from './bytes';

/** What is wrong with the answer to a command. */
export interface ReplyFault {
  /** The keyword it meets; absent: every command. */
  command?: string;
  /** How many answers it spoils; absent: all until `clear`. */
  times?: number;
  /**
   * Sent in place of the answer, and the command is not obeyed: ERROR, CONFIRM, CRITICAL SYSTEM ERROR or any text.
   * An empty text: no answer at all.
   */
  answer?: string;
  /** The answer comes this much later. */
  delayMs?: number;
  /** The link closes after this many bytes of the answer. */
  cutAfterBytes?: number;
  /** After this many bytes of the answer nothing more of it comes. The link stays. */
  silentAfterBytes?: number;
  /** The answer comes at this pace. */
  bytesPerSecond?: number;
}

/** The main unit passes these on, and waits for an answer itself. */
const DOPPLER_QUESTIONS = ['GETALTI', 'GETBT', 'GETBTHW', 'GETWT', 'GETCURPROF', 'GETADCP'];

/** What happens to bytes on a bad line: one is changed, lost or doubled. */
const DAMAGES = [
  (bytes: Uint8Array, at: number) => bytes.map((byte, index) => (index === at ? byte ^ 1 : byte)),
  (bytes: Uint8Array, at: number) => joinBytes([bytes.subarray(0, at), bytes.subarray(at + 1)]),
  (bytes: Uint8Array, at: number) => joinBytes([bytes.subarray(0, at), bytes.subarray(Math.max(0, at - 1))]),
];

/** Everything that the instrument does wrong. Change it at any time; it holds from the next byte on. */
export class Faults {
  /** Everything sent is cut into pieces of this many bytes; 0: sent whole. */
  pieceSize = 0;
  /** Everything sent arrives this much later; Infinity: never, as with a pulled cable. */
  delayMs = 0;
  /** A radio link that fades: everything waits, and comes at once with what is sent after it. */
  isHeldUp = false;
  /** A line carries no more than this; 0: as much as it can. */
  bytesPerSecond = 0;
  /** The link that sends this many bytes from now on closes after the last of them; then the fault is over. */
  cutAfterBytes: number | null = null;
  /** New command connections are told "Too many connections". */
  tooManyConnections = false;
  /** No login is good enough. */
  refuseLogin = false;
  /** It measures without a word: its streams are off, or it waits for triggers. */
  withholdsRecords = false;
  /** The last record of a measurement loses its end on the way: what follows would pass for that. */
  cutsLastRecord = false;
  /** This many bytes of noise before each record. */
  noiseBytes = 0;
  /** Each n-th record has a wrong checksum, over its data or its header; 0: none. */
  wrongDataChecksumEvery = 0;
  wrongHeaderChecksumEvery = 0;
  /** Each n-th record of a class contains another serial number, with correct checksums; 0: none. */
  foreignSerialNumberEvery = 0;
  /** The file download's and the memory dump's checksums are wrong this many times. */
  wrongTransferChecksums = 0;
  /** Each n-th part of a recording is damaged on its way: a byte changed, lost or doubled, in turn; 0: none. */
  damagedPartEvery = 0;
  /** Said in place of the OK that ends an upload. */
  uploadAnswer: string | null = null;
  /** The programming of the Doppler unit ends with FAIL at this many percent. */
  dvlUpdateFailsAt: number | null = null;
  /** The new main firmware doesn't boot: the instrument comes back with the previous one. */
  newFirmwareFails = false;
  /** An instrument that restarts doesn't come back. */
  staysAway = false;
  /** The keywords of all commands whose answers were spoilt. */
  readonly spoiltCommands = new Set<string>();
  private replies: ReplyFault[] = [];
  private partCount = 0;

  /** Spoils answers: `faults.reply({ command: 'GETBT', answer: 'ERROR', times: 1 })`. */
  reply(fault: ReplyFault): void {
    this.replies.push({ ...fault });
  }

  /** The Doppler unit has failed. Everything else works. */
  loseDopplerUnit(): void {
    for (const command of DOPPLER_QUESTIONS) this.reply({ command, answer: '' });
  }

  clear(): void {
    Object.assign(this, new Faults(), { spoiltCommands: this.spoiltCommands });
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

  /** The fault that meets the answer to this command, counted down. */
  takeReply(keyword: string): ReplyFault | undefined {
    const fault = this.replies.find(({ command }) => !command || command.toUpperCase() === keyword);
    if (fault) this.spoiltCommands.add(keyword);
    if (fault?.times !== undefined && --fault.times <= 0) {
      this.replies.splice(this.replies.indexOf(fault), 1);
    }
    return fault;
  }
}
