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
  /** False: the instrument's clock was never set. */
  clockSet: boolean;
  /** How much faster than the clock a measurement goes. */
  speed: number;
  /** The checksum that ends a file download: CRC-32 in hexadecimal, or CRC-16 in decimal. */
  downloadChecksum: 'crc32' | 'crc16';
  /** Turned for a compass calibration, in place of the survey. */
  turn?: Turn;
  /** Hard iron of the vehicle, in gauss. */
  hardIron?: Vector;
  /** How long the system, assert and DVL logs are, each; 0: as long as they usually are. */
  logBytes: number;
}

/** What a measurement sends to; the ports and the serial line stand behind it. */
export interface Output {
  send(bytes: Uint8Array, destination: Destination): void;
  flush(): void;
  /** Some client lags far behind. */
  isCongested(): boolean;
  /** The instrument starts anew: every link drops, and the ports stay closed for a while. */
  restart(): void;
}

const MEASURING_COMMANDS = /^(STOP|TRIG|GETERROR|UPDATEWT|UPDATEPOS|APPLYTAG|APPLYAHRS|APPLYNAV|MERAVOCMD)$/;

const DAY_MS = 24 * 60 * 60 * 1000;
const OLD_RECORDING_SECONDS = 20;
const RECORDED_BYTES_PER_SECOND = 15_000;

/** What a calibration leaves in use, or an estimation besides a measurement, until it is saved or restored. */
function estimatedHardIron(seconds: number, hardIron?: Vector): Argument[] {
  const { x, y, z } = hardIronAfter(seconds, hardIron);
  return [
    { name: 'HX', value: x.toFixed(4) },
    { name: 'HY', value: y.toFixed(4) },
    { name: 'HZ', value: z.toFixed(4) },
  ];
}

/** The instrument's behaviour, whatever line a command comes over. */
export class Talvane {
  readonly firmware: Firmware;
  readonly recorder = new Recorder();
  settings: Settings;
  lastError = new CommandError(0, 'No error');
  /** Instrument time less clock time; null: not set. */
  clockOffset: number | null;
  measurement: Measurement | null = null;
  mode: MeasurementMode | null = null;
  bottomAlwaysFound = false;
  /** Transparent mode: every line goes to the Doppler unit inside. */
  isTransparent = false;
  /** Where the dive's north and east are 0, once UPDATEPOS told. */
  origin: Origin = null;
  private startTime: number | null = null;
  private recordCount = 0;
  /** Records with a serial number, by record id. */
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

  /** Throws a `CommandError` where the instrument says ERROR. */
  execute(command: CommandLine): Answer {
    const { keyword } = command;
    const handler = COMMANDS[keyword] ?? this.settingsCommand(keyword);
    if (!handler) throw unknownCommand(keyword);
    if (this.mode ? !MEASURING_COMMANDS.test(keyword) : keyword === 'STOP') throw wrongMode(keyword);
    return handler(this, command);
  }

  /** Short recordings from the past days, and a large one of any size. */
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
    // A recording of the stream then tells by itself how the instrument was set.
    if (mode === 'standard') this.deliver(buildText(configuration), 'ON');
  }

  stop(): void {
    if (!this.measurement) return;
    this.measurement.stop();
    const start = (this.startTime ?? 0) / 1000;
    this.recorder.finish(start, start + this.measurement.seconds);
    const estimatesBesides = this.mode === 'standard' && this.settings.number('AHRS', 'MODE') > 0;
    if (this.mode === 'fieldCalibration' || estimatesBesides)
      this.settings.set('MAGCAL', estimatedHardIron(this.measurement.seconds, this.options.hardIron));
    if (this.faults.cutsLastRecord)
      this.output.send(buildText(this.configurationText()).slice(0, -200), 'ON');
    this.measurement = null;
    this.mode = null;
    this.output.flush();
  }

  /** Starts the instrument anew; settings that were not saved are gone. */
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
      // Sync bytes among the noise, so that a reader has to look twice.
      const noise = Uint8Array.from({ length: noiseBytes }, (_, at) =>
        at % 5 === 0 ? 0xa5 : (at * 37) & 0xff,
      );
      this.output.send(noise, destination);
    }
    this.output.send(this.spoiled(record), destination);
  }

  now(): Date | null {
    return this.clockOffset === null ? null : new Date(this.clock.now() + this.clockOffset);
  }

  /** Identity, clock and one line per settings group. */
  configurationText(): string {
    const plain: CommandLine = { keyword: '', arguments: [], framed: false };
    return this.configurationLines('GET')
      .map((line) => `${formatLine(plain, line)}\r\n`)
      .join('');
  }

  configurationLines(verb: 'GET' | 'SET'): AnswerLine[] {
    const groups = this.settings.keywords.map((keyword) => ({
      keyword: verb + keyword,
      // The password is told only to those who ask for it; a listing ends up in files.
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

  private spoiled(record: Uint8Array): Uint8Array {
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

  /** SET, GET and GET...LIM of a settings group. */
  private settingsCommand(keyword: string): CommandHandler | undefined {
    const { settings } = this;
    const [, verb, group, limits] = /^(SET|GET)(.+?)(LIM)?$/.exec(keyword) ?? [];
    if (!group || !settings.has(group)) return undefined;
    if (verb === 'GET') {
      return (_, { arguments: asked }) => ({
        lines: [limits ? settings.limits(group, asked) : settings.get(group, asked)],
      });
    }
    if (limits) return undefined;
    return (_, command) => {
      const wasCrawling = settings.text('BT', 'MODE') === 'CRAWLER';
      settings.set(group, command.arguments);
      const isCrawling = settings.text('BT', 'MODE') === 'CRAWLER';
      if (isCrawling !== wasCrawling) {
        settings.followMode(isCrawling);
        settings.set(group, command.arguments); // what the command itself says holds
      }
      return OK;
    };
  }
}
