import type { RecordObject } from '../../records';
import type { talvaneDataTypes } from '../../records/talvane';
import { GrowingColumn } from './growing-column';

type Talvane = typeof talvaneDataTypes;
type MagnetometerData = InstanceType<Talvane['MagnetometerData']>;
type AhrsDataV2 = InstanceType<Talvane['AhrsDataV2']>;

/** Times in seconds since 1970, the field in gauss and angles in degrees, as exactly as the records hold them. */
export interface CalibrationSamples {
  magTime: Float64Array<ArrayBuffer>;
  magX: Float32Array<ArrayBuffer>;
  magY: Float32Array<ArrayBuffer>;
  magZ: Float32Array<ArrayBuffer>;
  ahrsTime: Float64Array<ArrayBuffer>;
  roll: Float32Array<ArrayBuffer>;
  pitch: Float32Array<ArrayBuffer>;
  heading: Float32Array<ArrayBuffer>;
  hasAhrsData: boolean;
  hasInsData: boolean;
  /** Where roll, pitch and heading come from. */
  attitudeKind: 'AHRS' | 'INS' | undefined;
  /** How many magnetometer samples the instrument had corrected for its own hard iron. */
  compensatedCount: number;
  /** The instrument's configuration, or empty. */
  stringConfig: string;
}

const recordIds = { magnetometer: 135, config: 160, ahrs: 210, ins: 220 };
export const calibrationRecordIds: ReadonlySet<number> = new Set(Object.values(recordIds));

const startOfConfig = 'ID,STR=';

/** Gathers what a calibration needs from the records of one file. */
export function createCalibrationDataCollector() {
  const times = () => new GrowingColumn((length) => new Float64Array(length));
  const values = () => new GrowingColumn((length) => new Float32Array(length));
  const [magTime, magX, magY, magZ] = [times(), values(), values(), values()];
  const [ahrsTime, roll, pitch, heading] = [times(), values(), values(), values()];
  const seenAttitude = new Set<number>();
  /** Of AHRS and INS the first counts: mixed, they would contradict each other. */
  let attitudeId: number | undefined;
  let compensatedCount = 0;
  let stringConfig = '';

  function addMagnetometer(record: MagnetometerData): void {
    const { x, y, z } = record.magnetometer;
    magTime.push(secondsOf(record));
    magX.push(x);
    magY.push(y);
    magZ.push(z);
    if (record.status.isCompensatedForHardIron) compensatedCount += 1;
  }

  function addAttitude(id: number, record: AhrsDataV2): void {
    const attitude = record.ahrsData as AhrsDataV2['ahrsData'] | undefined;
    if (!attitude) return; // of a version that nobody can read
    const angles = [attitude.roll, attitude.pitch, attitude.heading];
    attitudeId ??= id;
    seenAttitude.add(id);
    if (id !== attitudeId) return;
    ahrsTime.push(secondsOf(record));
    [roll, pitch, heading].forEach((column, at) => column.push(angles[at]));
  }

  function add(record: RecordObject): void {
    const { id } = record;
    if (id === recordIds.config) {
      const text = (record as RecordObject & { string: string }).string;
      if (text.startsWith(startOfConfig)) stringConfig = text;
    } else if (!record.checkSumOk) return;
    else if (id === recordIds.magnetometer) addMagnetometer(record as MagnetometerData);
    else if (id === recordIds.ahrs || id === recordIds.ins) addAttitude(id, record as AhrsDataV2);
  }

  return {
    addData(record: RecordObject): void {
      try {
        add(record);
      } catch (error) {
        if (!(error instanceof RangeError)) throw error; // a record that is too short for its members
      }
    },
    /** Gives the samples away: the collector is empty afterwards. */
    takeData: (): CalibrationSamples => ({
      magTime: magTime.take(),
      magX: magX.take(),
      magY: magY.take(),
      magZ: magZ.take(),
      ahrsTime: ahrsTime.take(),
      roll: roll.take(),
      pitch: pitch.take(),
      heading: heading.take(),
      hasAhrsData: seenAttitude.has(recordIds.ahrs),
      hasInsData: seenAttitude.has(recordIds.ins),
      attitudeKind: attitudeId === undefined ? undefined : attitudeId === recordIds.ins ? 'INS' : 'AHRS',
      compensatedCount,
      stringConfig,
    }),
  };
}

const secondsOf = ({ timeStamp, microSeconds }: { timeStamp: number; microSeconds: number }) =>
  timeStamp + microSeconds / 1_000_000;
