import { ManualClock, RealClock } from './clock';
import { Faults } from './faults';
import { Ports } from './ports/ports';
import { Talvane, type TalvaneOptions } from './talvane';

export interface InstrumentOptions extends Partial<TalvaneOptions> {
  /** TCP port for commands; 0, the default: any free port. */
  port?: number;
  /** TCP port for data only; 0, the default: any free port. */
  dataPort?: number;
  host?: string;
  /** Also creates a serial line, at 115200 baud or the given rate. Its path is `serialPath`. */
  serial?: boolean | number;
  /** "user" or "user:password"; null if the instrument requires no login. */
  login?: string | null;
  maxConnections?: number;
  /** Number of short recordings on the recorder at the start. */
  files?: number;
  /** Size of an additional recording, the newest one, in bytes. It takes no memory. */
  largeFile?: number;
  /** Duration of a restart. The network ports are closed during this time. */
  restartMs?: number;
  /** Time stops, at the given moment or now, and passes only when `advance` is called. */
  manualTime?: boolean | Date;
}

/** Login of a new instrument. Its password is empty. */
const FACTORY_LOGIN = 'pavrum';
const MAX_COMMANDS = 10_000;
const SITE = { LAT: 59.8512, LONG: 10.5534 };

export class Instrument {
  readonly faults = new Faults();
  /** The instrument's behavior behind the ports: settings, recorder, firmware and the running measurement. */
  readonly talvane: Talvane;
  /** Every command line received, in order, except for the login. */
  readonly commands: string[] = [];
  private readonly clock: RealClock | ManualClock;
  private readonly ports: Ports;
  private readonly awaited = new Set<{ matches: RegExp; resolve: (line: string) => void }>();

  constructor(options: InstrumentOptions) {
    const { manualTime, serial = false, login = FACTORY_LOGIN } = options;
    const [loginWord = null, password = ''] = login?.split(':') ?? [];
    this.clock = manualTime
      ? new ManualClock(manualTime instanceof Date ? manualTime.getTime() : Date.now())
      : new RealClock();
    this.ports = new Ports(
      {
        host: options.host ?? '127.0.0.1',
        port: options.port ?? 0,
        dataPort: options.dataPort ?? 0,
        baudRate: typeof serial === 'number' ? serial : serial ? 115200 : null,
        loginWord,
        maxConnections: options.maxConnections ?? 4,
        restartMs: options.restartMs ?? 1500,
        onCommand: (line) => this.addCommand(line),
      },
      this.clock,
      this.faults,
      () => this.talvane,
    );
    this.talvane = new Talvane(
      {
        firmware: options.firmware ?? '5.0',
        name: options.name ?? 'Talvane1000',
        serialNumber: options.serialNumber ?? 300000,
        clockSet: options.clockSet ?? true,
        speed: options.speed ?? 1,
        downloadChecksum: options.downloadChecksum ?? 'crc32',
        turn: options.turn,
        hardIron: options.hardIron,
        logBytes: options.logBytes ?? 0,
      },
      this.clock,
      this.faults,
      this.ports,
    );
    this.talvane.settings.preset('ETH', { PASSWORD: password });
    this.talvane.settings.preset('MISSION', SITE);
    this.talvane.fillRecorder(options.files ?? 0, options.largeFile);
  }

  get port(): number {
    return this.ports.command.port;
  }

  get dataPort(): number {
    return this.ports.data.port;
  }

  get serialPath(): string {
    if (!this.ports.serial)
      throw new Error('This instrument has no serial line: start it with `serial: true`');
    return this.ports.serial.path;
  }

  async open(): Promise<void> {
    await this.ports.open();
  }

  async stop(): Promise<void> {
    this.talvane.stop();
    this.clock.stop();
    await this.ports.close();
  }

  /** Advances the time of an instrument that was created with `manualTime`. */
  advance(ms: number): void {
    if (!(this.clock instanceof ManualClock)) throw new Error('This instrument runs on real time');
    this.clock.advance(ms);
  }

  /** Resolves with the next command line that matches. Lines that were received before don't count. */
  nextCommand(matches: RegExp): Promise<string> {
    return new Promise((resolve) => this.awaited.add({ matches, resolve }));
  }

  /** Closes every connection at the same time, as an unplugged cable does. */
  dropLinks(): void {
    this.ports.dropLinks();
  }

  /** Connects the serial cable to another instrument, which must not have its own. No connection is closed. */
  moveSerialLineTo(other: Instrument): void {
    this.ports.moveSerialLineTo(other.ports);
  }

  /** Pulls the serial cable out of the instrument. No connection is closed, and the open line catches noise. */
  pullSerialCable(): void {
    this.ports.pullSerialCable();
  }

  private addCommand(line: string): void {
    if (this.commands.length >= MAX_COMMANDS) this.commands.shift();
    this.commands.push(line);
    for (const entry of this.awaited) {
      if (!entry.matches.test(line)) continue;
      this.awaited.delete(entry);
      entry.resolve(line);
    }
  }
}

/** Starts an instrument, and returns it when clients can connect. `stop()` ends it. */
export async function startInstrument(options: InstrumentOptions = {}): Promise<Instrument> {
  const instrument = new Instrument(options);
  try {
    await instrument.open();
  } catch (error) {
    await instrument.stop();
    throw error;
  }
  return instrument;
}
