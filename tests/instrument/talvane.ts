import { OK, type Answer } from './commands/answer';
import type { Clock } from './clock';
import { CommandError, unknownCommand, wrongMode } from './commands/command-error';
import {
  clockText,
  formatLine,
  onWire,
  type AnswerLine,
  type Argument,
  type CommandLine,
} from './commands/command-text';
import { COMMANDS } from './commands';
import type { CommandHandler } from './commands/handler';
import type { Turn } from './dive/dive';
import { hardIronAfter, type Origin } from './dive/dive-records';
import type { Faults } from './faults';
import { Firmware } from './firmware';
import { Measurement } from './dive/measurement';
import type { Destination, MeasurementMode } from './dive/record-streams';
import {
  buildText,
  hasSerialNumber,
  withSerialNumber,
  withWrongDataChecksum,
  withWrongHeaderChecksum,
  type Vector,
} from './records';
import { recordDive } from './dive/record-dive';
import { Recorder } from './recorder';
import { Settings } from './settings';

export interface TalvaneOptions {
  firmware: string;
  name: string;
  serialNumber: number;
  /** False if the instrument's clock was never set. */
  clockSet: boolean;
  /** How many times faster than the clock a measurement runs. */
  speed: number;
  /** Checksum at the end of a file download: CRC-32 in hexadecimal, or CRC-16 in decimal. */
  downloadChecksum: 'crc32' | 'crc16';
  /** The vehicle is turned for a compass calibration, instead of surveying. */
  turn?: Turn;
  /** Hard iron of the vehicle, in gauss. */
  hardIron?: Vector;
  /** Length of the system log, the assert log and the DVL log; 0: their usual lengths. */
  logBytes: number;
}

/** Receives what a measurement sends. Implemented by the ports. */
export interface Output {
  send(bytes: Uint8Array, destination: Destination): void;
  flush(): void;
  /** True if a client has too much unread data. */
  isCongested(): boolean;
  /** The instrument restarts: every connection closes, and the ports stay closed for a while. */
  restart(): void;
}

const MEASURING_COMMANDS = /^(STOP|TRIG|GETERROR|UPDATEWT|UPDATEPOS|APPLYTAG|APPLYAHRS|APPLYNAV|MERAVOCMD)$/;

const DAY_MS = 24 * 60 * 60 * 1000;
const OLD_RECORDING_SECONDS = 20;
const RECORDED_BYTES_PER_SECOND = 15_000;

/**
 * The hard iron that a calibration has found, or an estimation during a measurement. It is in use until
 * settings are saved or restored.
 */
function estimatedHardIron(seconds: number, hardIron?: Vector): Argument[] {
  const { x, y, z } = hardIronAfter(seconds, hardIron);
  return [
    { name: 'HX', value: x.toFixed(4) },
    { name: 'HY', value: y.toFixed(4) },
    { name: 'HZ', value: z.toFixed(4) },
  ];
}

/** The instrument's behavior, which is the same for every connection that a command comes from. */
export class Talvane {
  readonly firmware: Firmware;
  readonly recorder = new Recorder();
  settings: Settings;
  lastError = new CommandError(0, 'No error');
  /** Instrument time minus clock time, in milliseconds; null if the time is not set. */
  clockOffset: number | null;
  measurement: Measurement | null = null;
  mode: MeasurementMode | null = null;
  bottomAlwaysFound = false;
  /** In transparent mode, every line goes to the internal Doppler unit. */
  isTransparent = false;
  /** Latitude and longitude at which the dive's north and east are 0, as set by UPDATEPOS. */
  origin: Origin = null;
  private startTime: number | null = null;
  private recordCount = 0;
  private latitudeStep = 0;
  /** Number of records with a serial number, by record id. */
  private readonly numberedRecords = new Map<number, number>();

  constructor(
    readonly options: TalvaneOptions,
    readonly clock: Clock,
    readonly faults: Faults,
    private readonly output: Output,
  ) {
    this.firmware = new Firmware(options.firmware);
    this.settings = new Settings(this.firmware.running);
    this.clockOffset = options.clockSet ? 0 : null;
  }

  /** Throws a `CommandError` where the instrument replies ERROR. */
  execute(command: CommandLine): Answer {
    const { keyword } = command;
    const handler = COMMANDS[keyword] ?? this.settingsCommand(keyword);
    if (!handler) throw unknownCommand(keyword);
    if (this.mode ? !MEASURING_COMMANDS.test(keyword) : keyword === 'STOP') throw wrongMode(keyword);
    return handler(this, command);
  }

  /** Adds short recordings from the past days and, if `largeBytes` is not 0, a large one. */
  fillRecorder(count: number, largeBytes = 0): void {
    const { settings, options } = this;
    for (let age = count; age > 0; age--) {
      const start = this.clock.now() - age * DAY_MS;
      this.recorder.begin(this.configurationText());
      recordDive(
        { settings, serialNumber: options.serialNumber, start, seconds: OLD_RECORDING_SECONDS },
        (record) => this.recorder.add(record),
      );
      this.recorder.finish(start / 1000, start / 1000 + OLD_RECORDING_SECONDS);
    }
    if (largeBytes === 0) return;
    const end = this.clock.now() / 1000;
    this.recorder.addLarge(
      largeBytes,
      end - largeBytes / RECORDED_BYTES_PER_SECOND,
      end,
      this.configurationText(),
    );
  }

  start(mode: MeasurementMode): void {
    this.settings.save(['CONFIG', 'COMM', 'MISSION']);
    const configuration = this.configurationText();
    this.mode = mode;
    this.recorder.begin(configuration);
    this.startTime = this.now()?.getTime() ?? null;
    const begun = this.clock.now();
    this.measurement = new Measurement({
      clock: this.clock,
      settings: this.settings,
      serialNumber: this.options.serialNumber,
      mode,
      startTime: () => (this.clockOffset === null ? null : begun + this.clockOffset),
      speed: this.options.speed,
      turn: this.options.turn,
      hardIron: this.options.hardIron,
      origin: () => this.currentOrigin(),
      bottomAlwaysFound: () => this.bottomAlwaysFound,
      mustWait: () => this.output.isCongested(),
      deliver: (record, destination) => this.deliver(record, destination),
      flush: () => this.output.flush(),
    });
    // A recording of the stream therefore contains the instrument's settings.
    if (mode === 'standard') this.deliver(buildText(configuration), 'ON');
  }

  stop(): void {
    if (!this.measurement) return;
    this.measurement.stop();
    const start = (this.startTime ?? 0) / 1000;
    this.recorder.finish(start, start + this.measurement.seconds);
    const isEstimating = this.mode === 'standard' && this.settings.number('AHRS', 'MODE') > 0;
    if (this.mode === 'fieldCalibration' || isEstimating)
      this.settings.set('MAGCAL', estimatedHardIron(this.measurement.seconds, this.options.hardIron));
    if (this.faults.cutsLastRecord)
      this.output.send(buildText(this.configurationText()).slice(0, -200), 'ON');
    this.measurement = null;
    this.mode = null;
    this.output.flush();
  }

  /** Restarts the instrument. Settings that were not saved are lost. */
  restart(): void {
    this.stop();
    this.isTransparent = false;
    this.settings = this.settings.afterRestart(this.firmware.running);
    this.output.restart();
  }

  deliver(record: Uint8Array, destination: Destination): void {
    this.recorder.add(record);
    const { noiseBytes } = this.faults;
    if (noiseBytes > 0) {
      // The noise contains sync bytes, so that a reader must check more than these.
      const noise = Uint8Array.from({ length: noiseBytes }, (_, at) =>
        at % 5 === 0 ? 0xa5 : (at * 37) & 0xff,
      );
      this.output.send(noise, destination);
    }
    this.output.send(this.withFault(record), destination);
  }

  now(): Date | null {
    return this.clockOffset === null ? null : new Date(this.clock.now() + this.clockOffset);
  }

  /** Identity, clock, and one line for each settings group. */
  configurationText(): string {
    const plain: CommandLine = { keyword: '', arguments: [], framed: false };
    return this.configurationLines('GET')
      .map((line) => `${formatLine(plain, line)}\r\n`)
      .join('');
  }

  configurationLines(verb: 'GET' | 'SET'): AnswerLine[] {
    const groups = this.settings.keywords.map((keyword) => ({
      keyword: verb + keyword,
      // The password is sent only if it is requested by name, because listings are saved in files.
      items: this.settings.get(keyword, []).items.filter(([name]) => name !== 'PASSWORD'),
    }));
    if (verb === 'SET') return groups;
    const { name, serialNumber } = this.options;
    const identity: AnswerLine = {
      keyword: 'ID',
      items: [
        ['STR', onWire(name)],
        ['SN', onWire(serialNumber)],
      ],
    };
    const now = this.now();
    const clock: AnswerLine[] = now
      ? [{ keyword: 'GETCLOCKSTR', items: [['TIME', onWire(clockText(now))]] }]
      : [];
    return [identity, ...clock, ...groups];
  }

  private currentOrigin(): Origin {
    if (this.origin) return this.origin;
    const [latitude, longitude] = [
      this.settings.number('MISSION', 'LAT'),
      this.settings.number('MISSION', 'LONG'),
    ];
    return latitude === 9999 || longitude === 9999 ? null : { latitude, longitude };
  }

  private withFault(record: Uint8Array): Uint8Array {
    const { wrongDataChecksumEvery, wrongHeaderChecksumEvery } = this.faults;
    this.recordCount++;
    if (wrongDataChecksumEvery > 0 && this.recordCount % wrongDataChecksumEvery === 0) {
      return withWrongDataChecksum(record);
    }
    if (wrongHeaderChecksumEvery > 0 && this.recordCount % wrongHeaderChecksumEvery === 0) {
      return withWrongHeaderChecksum(record);
    }
    return this.hasForeignSerialNumber(record)
      ? withSerialNumber(record, this.options.serialNumber + 1)
      : record;
  }

  private hasForeignSerialNumber(record: Uint8Array): boolean {
    const { foreignSerialNumberEvery } = this.faults;
    if (foreignSerialNumberEvery === 0 || !hasSerialNumber(record)) return false;
    const id = record[2]!;
    const count = (this.numberedRecords.get(id) ?? 0) + 1;
    this.numberedRecords.set(id, count);
    return count % foreignSerialNumberEvery === 0;
  }

  private changeLatitude(): void {
    const { latitudeStepMs } = this.faults;
    const step = latitudeStepMs && Math.floor(this.clock.now() / latitudeStepMs);
    if (step === this.latitudeStep) return;
    this.latitudeStep = step;
    this.settings.set('MISSION', [{ name: 'LAT', value: `59.${1000 + (step % 9000)}` }]);
  }

  /** Returns the handler for SET, GET or GET...LIM of a settings group. */
  private settingsCommand(keyword: string): CommandHandler | undefined {
    const { settings } = this;
    const [, verb, group, limits] = /^(SET|GET)(.+?)(LIM)?$/.exec(keyword) ?? [];
    if (!group || !settings.has(group)) return undefined;
    if (verb === 'GET') {
      return (_, { arguments: requested }) => {
        this.changeLatitude();
        return { lines: [limits ? settings.limits(group, requested) : settings.get(group, requested)] };
      };
    }
    if (limits) return undefined;
    return (_, command) => {
      const modeBefore = settings.text('BT', 'MODE');
      settings.set(group, command.arguments);
      if (settings.text('BT', 'MODE') !== modeBefore) {
        settings.followMode();
        settings.set(group, command.arguments); // the values in the command itself take precedence
      }
      return OK;
    };
  }
}
