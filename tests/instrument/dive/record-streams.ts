import * as dive from './dive-records';
import type { AdcpValues } from '../records';
import type { Settings } from '../settings';

export type MeasurementMode = 'standard' | 'spectrum' | 'noiseTest' | 'fieldCalibration';

/** The ports that receive a record, as set with DS in the record's settings group. */
export type Destination = 'ON' | 'CMD' | 'DATA';

export interface RecordStreamsOptions {
  settings: Settings;
  serialNumber: number;
  mode: MeasurementMode;
  /**
   * Start time in milliseconds since 1970, according to the clock's current setting. Null while the clock is
   * not set.
   */
  startTime(): number | null;
  /** Used instead of the survey, and of the vehicle's usual hard iron. */
  turn?: dive.Moment['turn'];
  hardIron?: dive.Moment['hardIron'];
  origin(): dive.Origin;
  /** True if the simulated bottom is always within range. */
  bottomAlwaysFound(): boolean;
  deliver(record: Uint8Array, destination: Destination): void;
}

interface Stream {
  hertz: number;
  count: number;
  emit(moment: dive.Moment, count: number): void;
}

/** Creates the records that the settings enable, each at its own rate, in the order of their times. */
export class RecordStreams {
  private readonly streams: Stream[] = [];
  private pings = 0;

  constructor(private readonly options: RecordStreamsOptions) {
    const { mode } = options;
    if (mode === 'spectrum' || mode === 'noiseTest') this.planSpectrum(mode);
    else if (mode === 'fieldCalibration') this.planFieldCalibration();
    else this.planMeasurement();
  }

  /** Creates every record that is due up to this time after the start, and was not created yet. */
  advance(seconds: number): void {
    for (let next = this.nextDue(seconds); next; next = this.nextDue(seconds)) {
      const count = next.count++;
      next.emit(this.moment(count / next.hertz), count);
    }
  }

  /** Sends one ping on command. */
  trigger(seconds: number): void {
    this.ping(this.moment(seconds), this.pings++);
  }

  private nextDue(seconds: number): Stream | undefined {
    let first: Stream | undefined;
    for (const stream of this.streams) {
      const due = stream.count / stream.hertz;
      if (due <= seconds && (!first || due < first.count / first.hertz)) first = stream;
    }
    return first;
  }

  /** If the clock is not set, the instrument counts from the start of the measurement. */
  private moment(seconds: number): dive.Moment {
    const { serialNumber, turn, hardIron } = this.options;
    const startTime = this.options.startTime();
    const time = (startTime ?? 0) + seconds * 1000;
    return { seconds, time, isSystemClock: startTime !== null, serialNumber, turn, hardIron };
  }

  private plan(hertz: number, emit: Stream['emit']): void {
    this.streams.push({ hertz, count: 0, emit });
  }

  private planSpectrum(mode: MeasurementMode): void {
    const { settings } = this.options;
    const listensNarrow = settings.number('BTHW', 'EN') === 1 && settings.number('BTHW', 'BW') === 6.25;
    const narrow = mode === 'spectrum' && (settings.value('SPECTRUM', 'BW') === 'NARROW' || listensNarrow);
    this.plan(settings.number('TRIG', 'FREQ'), (moment, count) => {
      this.options.deliver(dive.spectrumRecord(moment, narrow, count), 'ON');
      if (mode === 'noiseTest') this.options.deliver(this.currentProfile(moment), 'ON');
    });
  }

  private planFieldCalibration(): void {
    this.planAhrs(true);
    this.plan(10, (moment) => this.options.deliver(dive.fieldCalibrationRecord(moment), 'ON'));
  }

  private planMeasurement(): void {
    const { settings } = this.options;
    const declination = settings.number('MISSION', 'DECL');
    this.planAhrs(false);
    if (this.isOn('NAV') && settings.value('INST', 'TYPE') === 'NAV') {
      this.plan(settings.number('NAV', 'FREQ'), (moment) =>
        this.send('NAV', dive.insRecord(moment, declination, this.options.origin())),
      );
    }
    if (this.isOn('IMU')) this.plan(100, (moment) => this.send('IMU', dive.imuRecord(moment)));
    if (this.isOn('MAG')) this.plan(75, (moment) => this.send('MAG', dive.magnetometerRecord(moment)));
    if (this.isOn('FASTPRESSURE') && settings.number('FASTPRESSURE', 'EN') === 1) {
      this.plan(settings.number('FASTPRESSURE', 'SR'), (moment) =>
        this.send('FASTPRESSURE', dive.fastPressureRecord(moment)),
      );
    }
    // An external trigger is assumed to have the internal rate.
    if (settings.value('TRIG', 'SRC') !== 'COMMAND') {
      this.plan(settings.number('TRIG', 'FREQ'), (moment) => this.ping(moment, this.pings++));
    }
  }

  private planAhrs(calibrating: boolean): void {
    const { settings } = this.options;
    if (!this.isOn('AHRS')) return;
    const declination = settings.number('MISSION', 'DECL');
    this.plan(settings.number('AHRS', 'FREQ'), (moment) =>
      this.send(
        'AHRS',
        dive.ahrsRecord(moment, declination, { calibrating, headingError: this.headingError(moment) }),
      ),
    );
  }

  /**
   * The compass of a vehicle on a survey is always right. The heading of a vehicle that is turned for a
   * calibration shows how good its current calibration is.
   */
  private headingError(moment: dive.Moment): number {
    const { settings, mode } = this.options;
    if (!moment.turn || mode === 'fieldCalibration' || settings.number('AHRS', 'MODE') > 0) return 0;
    const [x, y, z] = ['HX', 'HY', 'HZ'].map((name) => settings.number('MAGCAL', name));
    const softIron = ['M11', 'M12', 'M13', 'M21', 'M22', 'M23', 'M31', 'M32', 'M33'].map((name) =>
      settings.number('MAGCAL', name),
    );
    return dive.compassError(moment, { hardIron: { x: x!, y: y!, z: z! }, softIron });
  }

  /**
   * Sends the records that the Doppler unit creates from one ping. Altimeter and profile measure only at
   * every nth ping.
   */
  private ping(moment: dive.Moment, count: number): void {
    const { settings } = this.options;
    const reach = this.options.bottomAlwaysFound() ? Infinity : settings.number('MISSION', 'RANGE');
    const isDue = (argument: string) => {
      const interval = settings.number('TRIG', argument);
      return interval > 0 && count % interval === 0;
    };
    if (this.isOn('BT')) {
      this.send('BT', dive.bottomTrackRecord(moment, reach));
      if (settings.value('BT', 'WT') === 'ON') this.send('BT', dive.waterTrackRecord(moment));
    }
    if (this.isOn('ALTI') && isDue('ALTI')) this.send('ALTI', dive.altimeterRecord(moment, reach));
    if (!isDue('CP')) return;
    if (this.isOn('CURPROF')) this.send('CURPROF', this.currentProfile(moment));
    if (this.isOn('ADCP')) this.send('ADCP', this.adcp(moment));
  }

  private currentProfile(moment: dive.Moment): Uint8Array {
    const inBeams = this.options.settings.value('CURPROF', 'COORD') === 'BEAM';
    return dive.currentProfileRecord(moment, this.cellLayout(), inBeams);
  }

  private adcp(moment: dive.Moment): Uint8Array {
    const { settings } = this.options;
    const names = { BEAM: 'Beam', VEHICLE: 'Vehicle', ENU: 'ENU', NED: 'NED' } as const;
    const system: AdcpValues['coordinateSystem'] =
      names[settings.text('ADCP', 'COORD') as keyof typeof names];
    return dive.adcpRecord(moment, this.cellLayout(), system, {
      overGround: settings.number('ADCP', 'MODE') === 1,
      binMapping: settings.number('ADCP', 'MAPBINS') === 1,
      origin: this.options.origin(),
    });
  }

  private cellLayout(): dive.CellLayout {
    const { settings } = this.options;
    const cellSize = settings.number('CURPROF', 'CS');
    return {
      cellSize,
      blankingDistance: settings.number('CURPROF', 'BD'),
      cells: Math.max(1, Math.floor(settings.number('CURPROF', 'RANGE') / cellSize)),
    };
  }

  private isOn(group: string): boolean {
    const stream = this.options.settings.value(group, 'DS');
    return stream !== undefined && stream !== 'OFF';
  }

  private send(group: string, record: Uint8Array): void {
    this.options.deliver(record, this.options.settings.text(group, 'DS') as Destination);
  }
}
