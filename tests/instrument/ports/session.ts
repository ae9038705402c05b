import type { Receiver, Answer } from '../commands/answer';
import { joinBytes, textBytes } from '../bytes';
import { CommandError } from '../commands/command-error';
import { formatEnd, formatLine, parseCommand, type CommandLine } from '../commands/command-text';
import type { ReplyFault } from '../faults';
import type { Link } from './link';
import type { Talvane } from '../talvane';

/** Reply to every line that is not a valid login. A new client doesn't receive it before it has sent a line. */
const PROMPT = 'Please enter password:\r\n';
/** Wakes an instrument that may be in any state. No line end follows, so a command may come right after it. */
const WAKE = /^@*S7Y%!D|^@+/;
const SLOW_PIECE_MS = 100;
const SERIAL_BYTES_PER_SECOND = 11_520;
/** Time between the answers to two lines that were received together. */
const NEXT_ANSWER_MS = 30;
/** In transparent mode, the Doppler unit replies, which has its own name and serial number. */
const DOPPLER_UNIT_ID = '"Doppler unit",4711\r\nOK\r\n';

interface SessionOptions {
  /** The user name that the first line must contain; null if no login is required. */
  loginWord: string | null;
  /** Called with every line that the client sends, except for the login. */
  onCommand(line: string): void;
}

/** The conversation with one client: login, command lines, and the data that follows some commands. */
export class Session {
  private text = '';
  private afterReturn = false;
  private state: 'login' | 'password' | 'ready';
  private receiver: Receiver | null = null;
  /** Lines that are waiting, because the instrument does one thing at a time. */
  private readonly lines: string[] = [];
  private busy = false;
  /** Replies that are waiting for the next records. */
  private answers: Uint8Array[] = [];
  /** True while the instrument is starting: it ignores what it receives, and sends nothing. */
  isStarting = false;

  constructor(
    private readonly talvane: Talvane,
    private readonly link: Link,
    private readonly options: SessionOptions,
  ) {
    this.state = options.loginWord === null ? 'ready' : 'login';
    link.onData((bytes) => this.receive(bytes));
  }

  get kind(): Link['kind'] {
    return this.link.kind;
  }

  get waiting(): number {
    return this.link.waiting;
  }

  /** Sends records only if the client is logged in. Replies that are waiting are sent in the middle of the records. */
  sendRecords(records: readonly Uint8Array[]): void {
    const middle = Math.floor(records.length / 2);
    const sent = this.state === 'ready' ? records : [];
    this.link.write(joinBytes([...sent.slice(0, middle), ...this.answers, ...sent.slice(middle)]));
    this.answers = [];
  }

  write(text: string): void {
    this.link.write(textBytes(text));
  }

  close(): void {
    this.link.close();
  }

  /** Sends the rest of an answer that was requested earlier, at the speed of a serial line. Commands have to wait. */
  finishAnswer(rest: Uint8Array): void {
    this.sendSlowly(rest, (SERIAL_BYTES_PER_SECOND * SLOW_PIECE_MS) / 1000);
  }

  /** Carries out a command that was received earlier, and answers it. Other commands have to wait. */
  finishCommand(durationMs: number, answer = 'OK'): void {
    if (durationMs === 0) return;
    this.busy = true;
    this.talvane.clock.after(durationMs, () => {
      this.busy = false;
      this.write(`${answer}\r\n`);
      this.next();
    });
  }

  private receive(bytes: Uint8Array): void {
    if (this.isStarting) return;
    if (this.receiver) {
      const { done, rest } = this.receiver.take(bytes);
      if (!done) return;
      this.receiver = null;
      bytes = rest;
    }
    for (let at = 0; at < bytes.length; at++) {
      const byte = bytes[at]!;
      const isReturn = byte === 13;
      if (isReturn || (byte === 10 && !this.afterReturn)) {
        this.lines.push(Buffer.from(this.text, 'latin1').toString());
        this.text = '';
        this.afterReturn = isReturn;
        continue;
      }
      this.afterReturn = false;
      if (byte !== 10) this.text += String.fromCharCode(byte);
    }
    this.answerWake();
    this.next();
  }

  private answerWake(): void {
    if (!this.text.endsWith('S7Y%!D')) return;
    this.text = '';
    this.write('OK\r\n');
  }

  private next(): void {
    while (!this.busy && this.lines.length > 0) this.handle(this.lines.shift()!);
  }

  private handle(line: string): void {
    if (this.state !== 'ready') {
      this.login(line);
      return;
    }
    const trimmed = line.replace(WAKE, '').trim();
    this.options.onCommand(trimmed);
    if (trimmed === '') {
      // An empty line checks whether the instrument is there. During a measurement, its data is the answer.
      if (!this.talvane.mode) this.write('OK\r\n');
      return;
    }
    // Sentences of a GNSS receiver get no reply.
    if (trimmed.startsWith('$') && !trimmed.startsWith('$PKRV,')) return;
    this.command(trimmed);
  }

  private login(line: string): void {
    const { faults, settings } = this.talvane;
    const password = settings.text('ETH', 'PASSWORD');
    const accepted =
      !faults.refuseLogin && line === (this.state === 'login' ? this.options.loginWord : password);
    if (!accepted) {
      this.state = 'login';
      this.write(PROMPT);
      return;
    }
    // Without a password, the user name alone is enough. The empty line that may follow does no harm.
    this.state = this.state === 'login' && password !== '' ? 'password' : 'ready';
    if (this.state === 'ready') this.write('OK\r\n');
  }

  private command(line: string): void {
    const command = parseCommand(line);
    if (this.talvane.isTransparent && command.keyword !== 'TRANSP_MODE_DISABLE') {
      this.write(command.keyword === 'ID' ? DOPPLER_UNIT_ID : 'OK\r\n');
      return;
    }
    const fault = this.talvane.faults.takeReply(command.keyword);
    if (fault?.isSplit) {
      this.write('ERROR\r\n');
      this.finishCommand(NEXT_ANSWER_MS, 'ERROR');
      return;
    }
    if (!fault?.delayMs) {
      this.answer(command, fault);
      return;
    }
    this.busy = true;
    this.talvane.clock.after(fault.delayMs, () => {
      this.busy = false;
      this.answer(command, fault);
      this.next();
    });
  }

  private answer(command: CommandLine, fault: ReplyFault | undefined): void {
    if (fault?.answer !== undefined) {
      this.talvane.lastError = new CommandError(199, 'Simulated fault');
      if (fault.answer !== '') this.send(textBytes(`${formatEnd(command, fault.answer)}\r\n`), fault);
      return;
    }
    const answer = this.execute(misread(command, fault?.misreadParameter));
    const bytes = answer.raw ?? textBytes(answerText(command, answer, fault?.damagedParameter));
    if (this.talvane.mode && !fault) this.answers.push(bytes);
    else this.send(joinBytes([...this.answers.splice(0), bytes]), fault);
    const write = (bytes: Uint8Array) => this.link.write(bytes);
    if (answer.receiver) this.receiver = answer.receiver(write);
    answer.then?.(write);
  }

  private execute(command: CommandLine): Answer {
    try {
      if (command.damaged) throw new CommandError(104, 'Invalid checksum');
      return this.talvane.execute(command);
    } catch (error) {
      if (!(error instanceof CommandError)) throw error;
      this.talvane.lastError = error;
      return { end: 'ERROR' };
    }
  }

  private send(bytes: Uint8Array, fault: ReplyFault | undefined): void {
    const { cutAfterBytes, silentAfterBytes, bytesPerSecond } = fault ?? {};
    const sent = bytes.subarray(0, cutAfterBytes ?? silentAfterBytes);
    if (bytesPerSecond) this.sendSlowly(sent, Math.ceil((bytesPerSecond * SLOW_PIECE_MS) / 1000));
    else this.link.write(sent);
    if (cutAfterBytes !== undefined) this.link.close();
  }

  private sendSlowly(bytes: Uint8Array, pieceSize: number): void {
    this.busy = bytes.length > 0;
    if (!this.busy) return this.next();
    this.link.write(bytes.subarray(0, pieceSize));
    this.talvane.clock.after(SLOW_PIECE_MS, () => this.sendSlowly(bytes.subarray(pieceSize), pieceSize));
  }
}

/** Changes one bit of the first digit, which turns it into another digit. */
const withWrongDigit = (value: string) => value.replace(/\d/, (digit) => String(Number(digit) ^ 1));

function misread(command: CommandLine, parameter: string | undefined): CommandLine {
  if (!parameter) return command;
  const received = command.arguments.map(({ name, value }) => ({
    name,
    value: name === parameter && value ? withWrongDigit(value) : value,
  }));
  return { ...command, arguments: received, damaged: command.framed };
}

function answerText(
  command: CommandLine,
  { lines = [], end = 'OK' }: Answer,
  damagedParameter?: string,
): string {
  const texts = lines.map((line) => {
    const items = line.items.map(
      ([name, value]) => [name, name === damagedParameter ? withWrongDigit(value) : value] as const,
    );
    return formatLine(command, { ...line, items });
  });
  return [...texts, formatEnd(command, end)].map((text) => `${text}\r\n`).join('');
}
