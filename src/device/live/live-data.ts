import { computed, shallowRef, type ComputedRef, type ShallowRef } from 'vue';
import type { RecordFrame } from '../../records';
import { PersistedState } from '../link/persisted-state';
import type { StreamingMode } from '../types';
import { createChecksumReports } from './checksum-reports';
import * as defaults from './default-records';
import { recordKindOf } from './record-kinds';
import {
  averageOfWindow,
  SampleAccumulator,
  seriesOfWindow,
  type AverageOf,
  type DataCounters,
  type DatedRecord,
  type SampleWindow,
} from './sample-accumulator';
import type { SampleKind } from './sample-fields';
import { recordOfFrame, type AnyTalvaneRecord } from './talvane-records';

const PUBLISH_MS = 100;
/** The stream counts as silent after this many publications (1 s) without a frame. */
const SILENT_TICKS = 1000 / PUBLISH_MS + 1;
/** A record class counts as present for one to two times this many publications (3 to 6 s): the slowest ping interval. */
const CLASS_TICKS = 3000 / PUBLISH_MS;
/** Maximum number of samples of a kind that are kept between two publications. */
const WINDOW_LENGTH = 1024;

/** Flags that are set together with the first values of a kind, so that these values exist if the flag is set. */
const arrivalFlags = new Map<SampleKind, 'isStreamingNav' | 'isStreamingCurrentProfile' | 'isStreamingAdcp'>([
  ['ins', 'isStreamingNav'],
  ['currentProfile', 'isStreamingCurrentProfile'],
  ['adcp', 'isStreamingAdcp'],
]);

/** The older AHRS records have the same values. */
const kindOf = (className: string) => recordKindOf(className === 'AhrsDataV1' ? 'AhrsDataV2' : className);

/** Returns the name for use within a sentence, such as 'bottom track data' or 'AHRS data'. */
const dataNameOf = (label: string) => `${label.replace(/[A-Z][a-z]+/g, (word) => word.toLowerCase())} data`;

/** Kinds that keep their last values when a new measurement starts. */
const keptByReset: readonly SampleKind[] = ['ins', 'currentProfile', 'adcp'];

/** The last published window. Its values are only calculated when they are read. */
function createLiveValue<Kind extends SampleKind>(kind: Kind, start: AverageOf<Kind>) {
  const window = shallowRef<SampleWindow>();
  return {
    window,
    average: computed(() => (window.value ? averageOfWindow(kind, window.value) : start)),
    series: computed(() => window.value && seriesOfWindow(kind, window.value)),
  };
}

function modeOf(seen: ReadonlySet<string>): StreamingMode {
  const areAll = (...classNames: string[]) => [...seen].every((className) => classNames.includes(className));
  if (seen.has('SpectrumDataV3') && areAll('SpectrumDataV3', 'CurrentProfileData')) {
    return seen.size === 1 ? 'spectrum' : 'noiseTest';
  }
  const isCalibration =
    seen.has('FieldCalibrationData') && areAll('FieldCalibrationData', 'AhrsDataV1', 'AhrsDataV2');
  return isCalibration ? 'fieldCalibration' : 'standard';
}

/**
 * Called with the measurement mode that follows from the records: whenever a new class has arrived, and every few seconds,
 * then with all classes of that time.
 */
type OnMode = (mode: StreamingMode, classNames?: ReadonlySet<string>) => void;

interface LiveState {
  isReceiving: boolean;
  /** The number of publications that contained more than field-calibration records. */
  packetRead: number;
  paused: boolean;
}

/**
 * Converts the records of a stream of any rate into averages that change ten times a second
 * at most. `dispose` it with its instrument.
 */
export class LiveData extends PersistedState<LiveState> {
  readonly #state = this.getState();
  readonly #samples = new SampleAccumulator(WINDOW_LENGTH);
  readonly #dataCounters = shallowRef(this.#samples.getDataCounters());
  /** The classes of the newest frames, and of the frames shortly before. */
  #newestClasses = new Set<string>();
  #earlierClasses = new Set<string>();
  #classTicks = 0;
  #mode: StreamingMode = 'standard';
  readonly #reportChecksum: ReturnType<typeof createChecksumReports>;

  /** Whether values of the kind have been published since the last reset. */
  readonly isStreamingNav = shallowRef(false);
  readonly isStreamingCurrentProfile = shallowRef(false);
  readonly isStreamingAdcp = shallowRef(false);

  readonly #values = {
    imu: createLiveValue('imu', defaults.defaultImuData),
    ins: createLiveValue('ins', defaults.defaultInsData),
    ahrs: createLiveValue('ahrs', defaults.defaultAhrsData),
    magnetometer: createLiveValue('magnetometer', defaults.defaultMagnetometerData),
    fieldCalibration: createLiveValue('fieldCalibration', defaults.defaultFieldCalibrationData),
    altimeter: createLiveValue('altimeter', defaults.defaultAltimeterData),
    fastPressure: createLiveValue('fastPressure', defaults.defaultFastPressureData),
    currentProfile: createLiveValue('currentProfile', defaults.defaultCurrentProfileData),
    adcp: createLiveValue('adcp', defaults.defaultAdcpData),
    spectrum: createLiveValue('spectrum', defaults.defaultSpectrumData),
    bottomTrack: createLiveValue('bottomTrack', defaults.defaultBottomTrackData),
    waterTrack: createLiveValue('waterTrack', defaults.defaultWaterTrackData),
  };

  readonly #publishing = setInterval(() => this.#publish(), PUBLISH_MS);
  /** The number of publications since the last frame. Reading the clock for each frame would cost too much. */
  #silentTicks = SILENT_TICKS;

  readonly #onMode: OnMode;

  constructor(onMode: OnMode, hasLink: () => boolean) {
    super('LiveData', { isReceiving: false, packetRead: 0, paused: false });
    this.#onMode = onMode;
    this.#reportChecksum = createChecksumReports(hasLink);
  }

  addData(frame: RecordFrame, record = recordOfFrame(frame)): void {
    this.setReceiving();
    this.updateStreamingMode(frame.className);
    if (record) this.#parse(record);
  }

  setReceiving(): void {
    if (this.#silentTicks >= SILENT_TICKS) this.#state.isReceiving.value = true;
    this.#silentTicks = 0;
  }

  /** The mode follows from the classes that arrive, and from those that don't. Text records arrive in every mode. */
  updateStreamingMode(className: string): void {
    if (className === 'StringData' || this.#newestClasses.has(className)) return;
    this.#newestClasses.add(className);
    this.#noteMode(false);
  }

  #noteMode(areAllSeen: boolean): void {
    const seen = new Set([...this.#newestClasses, ...this.#earlierClasses]);
    if (seen.size === 0) return; // the mode stays the same during a pause of the data
    this.#mode = modeOf(seen);
    this.#onMode(this.#mode, areAllSeen ? seen : undefined);
  }

  /** A new measurement can follow unannounced. Classes of the previous measurement must not hide its mode. */
  #forgetOldClasses(): void {
    if (++this.#classTicks < CLASS_TICKS) return;
    this.#classTicks = 0;
    this.#earlierClasses = this.#newestClasses;
    this.#newestClasses = new Set();
    this.#noteMode(true);
  }

  /** The measurement mode that follows from the records. */
  get mode(): StreamingMode {
    return this.#mode;
  }

  reset(): void {
    this.#newestClasses.clear();
    this.#earlierClasses.clear();
    this.#classTicks = 0;
    this.#mode = 'standard';
    for (const flag of [this.isStreamingNav, this.isStreamingCurrentProfile, this.isStreamingAdcp]) {
      flag.value = false;
    }
    this.#samples.reset();
    for (const [kind, { window }] of Object.entries(this.#values)) {
      if (!keptByReset.includes(kind as SampleKind)) window.value = undefined;
    }
  }

  dispose(): void {
    clearInterval(this.#publishing);
  }

  /** Pauses or resumes. During a pause, samples are dropped. Returns whether it is paused now. */
  togglePause(): boolean {
    this.#state.paused.value = !this.#state.paused.value;
    return this.#state.paused.value;
  }

  pause(): void {
    this.#state.paused.value = true;
  }

  /** Not used yet. */
  unpause(): void {
    this.#state.paused.value = false;
  }

  /** Returns the number of samples of each kind since the last reset. Observers run at every publication. */
  getDataCounters(): Readonly<ShallowRef<DataCounters>> {
    return this.#dataCounters;
  }

  // Of all these, only `getScaledIns` is used yet.

  readonly imu = this.#values.imu.average;
  readonly ins = this.#values.ins.average;
  readonly ahrs = this.#values.ahrs.average;
  readonly magnetometer = this.#values.magnetometer.average;
  readonly altimeter = this.#values.altimeter.average;
  readonly fastPressure = this.#values.fastPressure.average;
  readonly currentProfile = this.#values.currentProfile.average;
  readonly adcp = this.#values.adcp.average;
  readonly spectrum = this.#values.spectrum.average;
  readonly bt = this.#values.bottomTrack.average;
  readonly wt = this.#values.waterTrack.average;

  readonly getScaledImu = () => copyOf(this.#values.imu.average);
  readonly getScaledImuRaw = () => copyOf(this.#values.imu.series);
  readonly getScaledIns = () => copyOf(this.#values.ins.average);
  readonly getScaledInsRaw = () => copyOf(this.#values.ins.series);
  readonly getScaledFieldCalibration = () => copyOf(this.#values.fieldCalibration.average);
  readonly getScaledFieldCalibrationRaw = () => copyOf(this.#values.fieldCalibration.series);
  readonly getScaledAhrs = () => copyOf(this.#values.ahrs.average);
  readonly getScaledAhrsRaw = () => copyOf(this.#values.ahrs.series);
  readonly getScaledMagnetometer = () => copyOf(this.#values.magnetometer.average);
  readonly getScaledMagnetometerRaw = () => copyOf(this.#values.magnetometer.series);
  readonly getScaledAltimeter = () => copyOf(this.#values.altimeter.average);
  readonly getScaledAltimeterRaw = () => copyOf(this.#values.altimeter.series);
  readonly getScaledFastPressure = () => copyOf(this.#values.fastPressure.average);
  readonly getScaledFastPressureRaw = () => copyOf(this.#values.fastPressure.series);
  readonly getScaledCurrentProfile = () => copyOf(this.#values.currentProfile.average);
  readonly getScaledCurrentProfileRaw = () => copyOf(this.#values.currentProfile.series);
  readonly getScaledAdcp = () => copyOf(this.#values.adcp.average);
  readonly getScaledAdcpRaw = () => copyOf(this.#values.adcp.series);
  readonly getScaledSpectrum = () => copyOf(this.#values.spectrum.average);
  readonly getScaledSpectrumRaw = () => copyOf(this.#values.spectrum.series);
  readonly getScaledBottomTrack = () => copyOf(this.#values.bottomTrack.average);
  readonly getScaledBottomTrackRaw = () => copyOf(this.#values.bottomTrack.series);
  readonly getScaledWaterTrack = () => copyOf(this.#values.waterTrack.average);
  readonly getScaledWaterTrackRaw = () => copyOf(this.#values.waterTrack.series);

  /** Drops and reports a record with a wrong checksum. */
  #parse(record: AnyTalvaneRecord): void {
    const kind = kindOf(record.className);
    if (!kind) return;
    if (!record.checkSumOk) {
      const [header, data] = [record.headerCheckSumOk, record.dataCheckSumOk].map((ok) =>
        ok ? 'OK' : 'INVALID',
      );
      return this.#reportChecksum(dataNameOf(kind.label), `, header ${header} data: ${data}`);
    }
    if (kind.averagedAs) this.#samples.add(kind.averagedAs, record as DatedRecord);
  }

  #publish(): void {
    this.#silentTicks++;
    this.#forgetOldClasses();
    if (this.#silentTicks === SILENT_TICKS) this.#state.isReceiving.value = false;

    const windows = this.#samples.readData();
    if (this.#state.paused.value) return;
    this.#dataCounters.value = this.#samples.getDataCounters();
    for (const [kind, window] of windows) {
      this.#values[kind].window.value = window;
      const flag = arrivalFlags.get(kind);
      if (flag) this[flag].value = true;
    }
    if (windows.some(([kind]) => kind !== 'fieldCalibration')) this.#state.packetRead.value++;
  }
}

/** Returns a copy of a published value with all of its fields, updated at each publication. */
function copyOf<Value extends object | undefined>(published: ComputedRef<Value>): ComputedRef<Value> {
  return computed(() => published.value && { ...published.value });
}
