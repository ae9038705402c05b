/*
 * Gives every client connection the right treatment and spreads the instrument's records over
 * them. A raw link from a TCP port or the serial line is wrapped in a `FaultyLink`, then becomes
 * either a `Session` that talks in commands or a bare data link that only receives. Records wait
 * in two queues until `flush` hands them to the sessions and data links open at that moment.
 * Serial links get an extra `Plug`, so that a cable can change instruments while its program stays
 * connected.
 */
import { joinBytes, textBytes } from '../bytes';
import type { Clock } from '../clock';
import { encryptedBytes } from '../commands/transfers';
import type { Faults } from '../faults';
import { FaultyLink, Plug, type Link } from './link';
import type { Destination } from '../dive/record-streams';
import { SerialLine } from './serial-line';
import { Session } from './session';
import type { Output, Talvane } from '../talvane';
import { TcpPort } from './tcp-port';

interface PortOptions {
  host: string;
  /**
   * With 0, `TcpPort` picks a number from 10000 to 29999 at the first opening and keeps it across
   * restarts.
   */
  port: number;
  dataPort: number;
  /** Null if there is no serial line. */
  baudRate: number | null;
  loginWord: string | null;
  maxConnections: number;
  /**
   * Counted from the call of `restart`, not from the moment the ports have closed.
   */
  restartMs: number;
  onCommand(line: string): void;
}

/** If a client has more unread bytes than this, the measurement waits for the client. */
const CONGESTED_BYTES = 8 * 1024 * 1024;

/** What an open serial line catches at this interval. */
const NOISE = Uint8Array.of(0xff, 0x4a, 0x80);
const NOISE_INTERVAL_MS = 300;

/** The command port, the data port and the serial line, with all their connections. */
export class Ports implements Output {
  readonly command: TcpPort;
  readonly data: TcpPort;
  serial: SerialLine | null = null;
  private readonly sessions = new Set<Session>();
  private readonly dataLinks = new Set<Link>();
  /** The connections of programs that have the serial port open. */
  private readonly plugs = new Map<Plug, Session>();
  /**
   * Stays true after `close`, so a restart timer that fires later doesn't open the ports again.
   */
  private isClosed = false;
  private forCommand: Uint8Array[] = [];
  private forData: Uint8Array[] = [];

  constructor(
    private readonly options: PortOptions,
    private readonly clock: Clock,
    private readonly faults: Faults,
    private readonly talvane: () => Talvane,
  ) {
    this.command = new TcpPort('command', options.host, options.port, (link) => this.accept(link));
    this.data = new TcpPort('data', options.host, options.dataPort, (link) => this.accept(link));
  }

  async open(): Promise<void> {
    await this.openNetwork();
    const { baudRate } = this.options;
    // If this rejects, both network ports are already open and stay so until `close` is called.
    if (baudRate !== null) this.serial = await SerialLine.open(baudRate, (link) => this.plugIn(link));
  }

  private async openNetwork(): Promise<void> {
    if (this.isClosed) return;
    await this.command.open();
    await this.data.open();
  }

  async close(): Promise<void> {
    this.isClosed = true;
    await Promise.all([this.command.close(), this.data.close(), this.serial?.close()]);
  }

  /**
   * The ports keep listening, so clients can connect again at once.
   */
  dropLinks(): void {
    for (const link of [...this.sessions, ...this.dataLinks]) link.close();
  }

  /** Connects the serial cable to another instrument. The program at its other end notices nothing. */
  moveSerialLineTo(other: Ports): void {
    if (!this.serial) throw new Error('This instrument has no serial line');
    other.serial = this.serial;
    this.serial = null;
    other.serial.onLink = (link) => other.plugIn(link);
    for (const [plug, session] of this.plugs) {
      // The old session still listens on the cable. Without this, both instruments would answer
      // the same program.
      plug.unplug();
      // The cable stays open, so no close event removes the session here.
      this.sessions.delete(session);
      other.plugIn(plug.cable);
    }
    this.plugs.clear();
  }

  /** Pulls the serial cable out of the instrument. The open line catches noise. */
  pullSerialCable(): void {
    const catchNoise = (cable: Link) => {
      cable.write(NOISE);
      this.clock.after(NOISE_INTERVAL_MS, () => catchNoise(cable));
    };
    for (const plug of this.plugs.keys()) {
      plug.unplug();
      // Goes to the cable itself, because an unplugged `Plug` drops what is written to it.
      catchNoise(plug.cable);
    }
  }

  /**
   * A destination other than DATA or CMD puts the record in both queues. Withheld records are
   * lost, not sent later.
   */
  send(bytes: Uint8Array, destination: Destination): void {
    if (this.faults.withholdsRecords) return;
    if (destination !== 'DATA') this.forCommand.push(bytes);
    if (destination !== 'CMD') this.forData.push(bytes);
  }

  flush(): void {
    // Command records stay separate, because a session puts its waiting replies between them: with
    // 5 records, after the second. Sessions are called even without records, which releases those
    // replies.
    const [command, data] = [this.forCommand, joinBytes(this.forData)];
    this.forCommand = [];
    this.forData = [];
    this.sessions.forEach((session) => session.sendRecords(command));
    this.dataLinks.forEach((link) => link.write(data));
  }

  isCongested(): boolean {
    return [...this.sessions, ...this.dataLinks].some(({ waiting }) => waiting > CONGESTED_BYTES);
  }

  /**
   * The network connections close, and the ports open again later. On a serial line, the instrument is silent
   * for the same time, and then sends its boot message.
   */
  restart(): void {
    const network = Promise.all([this.command.close(), this.data.close()]);
    const serial = [...this.sessions].filter(({ kind }) => kind === 'serial');
    serial.forEach((session) => (session.isStarting = true));
    this.clock.after(this.options.restartMs, () => {
      // Read when the time is up. The ports then stay closed, and the serial sessions keep
      // ignoring input.
      if (this.faults.staysAway) return;
      serial.forEach((session) => {
        session.isStarting = false;
        session.write(this.bootMessage());
      });
      // Closing can outlast the restart time, and the same port numbers can't be opened before it
      // is complete.
      void network.then(() => this.openNetwork());
    });
  }

  private bootMessage(): string {
    const { options, firmware } = this.talvane();
    const { major, minor, patch, build } = firmware.running;
    const name = options.name.replace(/^Korvel /, '');
    const maker = this.faults.damagesBootMessage ? 'Kosvel' : 'Korvel';
    return `\r\nKORVEL AS\r\n${maker} ${name}\r\nVersion ${major}.${minor}.${patch}-${build}\r\n`;
  }

  private plugIn(cable: Link): void {
    const plug = new Plug(cable);
    const session = this.accept(plug);
    if (session) this.plugs.set(plug, session);
    plug.onClose(() => this.plugs.delete(plug));
  }

  private accept(raw: Link): Session | undefined {
    const link = new FaultyLink(raw, this.faults, this.clock);
    if (link.kind === 'data') {
      this.dataLinks.add(link);
      link.onClose(() => this.dataLinks.delete(link));
      return undefined;
    }
    // Serial sessions count towards the limit but are never refused; data links don't count.
    const isFull = this.faults.tooManyConnections || this.sessions.size >= this.options.maxConnections;
    if (isFull && link.kind === 'command') {
      link.write(textBytes('Too many connections\r\n'));
      link.close();
      return undefined;
    }
    const { loginWord, onCommand } = this.options;
    const session = new Session(this.talvane(), link, {
      loginWord: link.kind === 'serial' ? null : loginWord,
      onCommand,
    });
    this.sessions.add(session);
    link.onClose(() => this.sessions.delete(session));
    if (link.kind === 'serial') {
      link.write(new Uint8Array(this.faults.openingNoiseBytes).fill(0xff));
      session.finishAnswer(encryptedBytes(this.faults.takeUnfinishedLog(), 8));
      // Has to follow `finishAnswer`, which clears the session's busy flag if there is nothing
      // left to send.
      session.finishCommand(this.faults.takeUnfinishedCommand());
    }
    return session;
  }
}
