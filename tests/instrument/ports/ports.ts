import { joinBytes, textBytes } from '../bytes';
import type { Clock } from '../clock';
import type { Faults } from '../faults';
import { FaultyLink, type Link } from './link';
import type { Destination } from '../dive/record-streams';
import { SerialLine } from './serial-line';
import { Session } from './session';
import type { Output, Talvane } from '../talvane';
import { TcpPort } from './tcp-port';

interface PortOptions {
  host: string;
  port: number;
  dataPort: number;
  /** Null: no serial line. */
  baudRate: number | null;
  loginWord: string | null;
  maxConnections: number;
  restartMs: number;
  onCommand(line: string): void;
}

/** Beyond this many unread bytes the measurement waits for the client. */
const CONGESTED_BYTES = 8 * 1024 * 1024;

/** The command port, the data port and the serial line, with everyone who is connected to them. */
export class Ports implements Output {
  readonly command: TcpPort;
  readonly data: TcpPort;
  serial: SerialLine | null = null;
  private readonly sessions = new Set<Session>();
  private readonly dataLinks = new Set<Link>();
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
    if (this.isClosed) return;
    await this.command.open();
    await this.data.open();
    const { baudRate } = this.options;
    if (baudRate !== null) this.serial ??= await SerialLine.open(baudRate, (link) => this.accept(link));
  }

  async close(): Promise<void> {
    this.isClosed = true;
    await Promise.all([this.command.close(), this.data.close(), this.serial?.close()]);
  }

  dropLinks(): void {
    for (const link of [...this.sessions, ...this.dataLinks]) link.close();
  }

  send(bytes: Uint8Array, destination: Destination): void {
    if (this.faults.withholdsRecords) return;
    if (destination !== 'DATA') this.forCommand.push(bytes);
    if (destination !== 'CMD') this.forData.push(bytes);
  }

  flush(): void {
    const [command, data] = [this.forCommand, joinBytes(this.forData)];
    this.forCommand = [];
    this.forData = [];
    this.sessions.forEach((session) => session.sendRecords(command));
    this.dataLinks.forEach((link) => link.write(data));
  }

  isCongested(): boolean {
    return [...this.sessions, ...this.dataLinks].some(({ waiting }) => waiting > CONGESTED_BYTES);
  }

  /** The network goes away and comes back; on a serial line the instrument falls silent and then greets. */
  restart(): void {
    const network = Promise.all([this.command.close(), this.data.close()]);
    const serial = [...this.sessions].filter(({ kind }) => kind === 'serial');
    serial.forEach((session) => (session.isDeaf = true));
    this.clock.after(this.options.restartMs, () => {
      if (this.faults.staysAway) return;
      serial.forEach((session) => {
        session.isDeaf = false;
        session.write(this.greeting());
      });
      void network.then(() => this.open());
    });
  }

  private greeting(): string {
    const { options, firmware } = this.talvane();
    const { major, minor, patch, build } = firmware.running;
    return `\r\nKORVEL AS\r\nKorvel ${options.name}\r\nVersion ${major}.${minor}.${patch}-${build}\r\n`;
  }

  private accept(raw: Link): void {
    const link = new FaultyLink(raw, this.faults, this.clock);
    if (link.kind === 'data') {
      this.dataLinks.add(link);
      link.onClose(() => this.dataLinks.delete(link));
      return;
    }
    const isFull = this.faults.tooManyConnections || this.sessions.size >= this.options.maxConnections;
    if (isFull && link.kind === 'command') {
      link.write(textBytes('Too many connections\r\n'));
      link.close();
      return;
    }
    const { loginWord, onCommand } = this.options;
    const session = new Session(this.talvane(), link, {
      loginWord: link.kind === 'serial' ? null : loginWord,
      onCommand,
    });
    this.sessions.add(session);
    link.onClose(() => this.sessions.delete(session));
  }
}
