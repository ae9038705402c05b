import { columnReader, type ColumnReader, type StringData } from '../../records';
import { ClockSegments } from './clock-segments';
import { GrowingColumn } from './growing-column';
import type { FoundRecord } from './read-records';
import type { CalibrationRecordClass } from './record-classes';

/** Times in seconds since 1970, the field in gauss and angles in degrees, with the full precision of the records. */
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
  /** The records from which roll, pitch and heading were read. */
  attitudeKind: 'AHRS' | 'INS' | undefined;
  /** Number of magnetometer samples that the instrument had already corrected for hard iron. */
  compensatedCount: number;
  /** Number of magnetometer samples that were left out, because the instrument's clock was set before or after them. */
  otherClockCount: number;
  /** The instrument's configuration, or empty. */
  stringConfig: string;
  /** The instrument's serial number in the attitude records, or undefined. */
  serialNumber: number | undefined;
}

const recordIds = { magnetometer: 135, config: 160, ahrs: 210, ins: 220 };
export const calibrationRecordIds: ReadonlySet<number> = new Set(Object.values(recordIds));

/** Collects the input of a calibration from the records of one file. */
export function createCalibrationDataCollector() {
  const times = () => new GrowingColumn((length) => new Float64Array(length));
  const values = () => new GrowingColumn((length) => new Float32Array(length));
  const [magTime, magX, magY, magZ] = [times(), values(), values(), values()];
  const [ahrsTime, roll, pitch, heading] = [times(), values(), values(), values()];
  const seenAttitude = new Set<number>();
  /** Id of the first attitude record. Only this kind is used: AHRS and INS would contradict each other. */
  let attitudeId: number | undefined;
  let compensatedCount = 0;
  let stringConfig = '';
  let lastSerialNumber = 0;
  let serialNumber: number | undefined;
  const clocks = new ClockSegments(() => [magTime.length, ahrsTime.length, compensatedCount]);

  const readMagnetometer = valuesOf(
    'magnetometer.x',
    'magnetometer.y',
    'magnetometer.z',
    'status.isCompensatedForHardIron',
  );
  const readAttitude = valuesOf('ahrsData.roll', 'ahrsData.pitch', 'ahrsData.heading', 'serialNumber');

  function addMagnetometer(record: FoundRecord): void {
    const found = readMagnetometer(record);
    clocks.add(found.seconds);
    magTime.push(found.seconds);
    magX.push(found.values[0]);
    magY.push(found.values[1]);
    magZ.push(found.values[2]);
    compensatedCount += Number(found.values[3]);
  }

  function addAttitude(record: FoundRecord): void {
    const found = readAttitude(record);
    if (found.values[0] === undefined) return; // a record version without a class
    attitudeId ??= record.id;
    seenAttitude.add(record.id);
    if (record.id !== attitudeId) return;
    ahrsTime.push(found.seconds);
    roll.push(found.values[0]);
    pitch.push(found.values[1]);
    heading.push(found.values[2]);
    noteSerialNumber(found.values[3]);
  }

  /** Accepts a number only from two successive records: a damaged record can match its checksum by chance. */
  function noteSerialNumber(found: number): void {
    if (found > 0 && found === lastSerialNumber) serialNumber = found;
    lastSerialNumber = found;
  }

  function add(record: FoundRecord): void {
    const { id, isIntact, place } = record;
    if (record.isConfiguration) stringConfig = (place.record as StringData).string;
    else if (!isIntact || id === recordIds.config) return;
    else if (id === recordIds.magnetometer) addMagnetometer(record);
    else addAttitude(record);
  }

  return {
    addData(record: FoundRecord): void {
      try {
        add(record);
      } catch (error) {
        if (!(error instanceof RangeError)) throw error; // a record that is too short for its values
      }
    },
    /** Returns the longest segment in which the clock was not set. The collector is empty afterwards. */
    takeData(): CalibrationSamples {
      const { start, end } = clocks.longest();
      const [count, , compensatedCount] = end.map((value, at) => value - start[at]);
      const otherClockCount = magTime.length - count;
      const ofMagnetometer = [start[0], end[0]] as const;
      const ofAttitude = [start[1], end[1]] as const;
      return {
        magTime: magTime.take(...ofMagnetometer),
        magX: magX.take(...ofMagnetometer),
        magY: magY.take(...ofMagnetometer),
        magZ: magZ.take(...ofMagnetometer),
        ahrsTime: ahrsTime.take(...ofAttitude),
        roll: roll.take(...ofAttitude),
        pitch: pitch.take(...ofAttitude),
        heading: heading.take(...ofAttitude),
        hasAhrsData: seenAttitude.has(recordIds.ahrs),
        hasInsData: seenAttitude.has(recordIds.ins),
        attitudeKind: attitudeId === undefined ? undefined : attitudeId === recordIds.ins ? 'INS' : 'AHRS',
        compensatedCount,
        otherClockCount,
        stringConfig,
        serialNumber,
      };
    },
  };
}

interface FoundValues {
  seconds: number;
  /** One value for each path, in the same order. */
  values: number[];
}

/** Creates a function that reads a record's time and the values at the given paths, always into the same object. */
function valuesOf(...paths: string[]): (record: FoundRecord) => FoundValues {
  const readers = new Map<CalibrationRecordClass, ColumnReader[]>();
  const found: FoundValues = { seconds: 0, values: [] };
  return ({ recordClass, place }) => {
    let columns = readers.get(recordClass);
    if (!columns) {
      columns = ['timeStamp', 'microSeconds', ...paths].map((path) => columnReader(recordClass, path));
      readers.set(recordClass, columns);
    }
    found.seconds = (columns[0].read(place) as number) + (columns[1].read(place) as number) / 1_000_000;
    for (let at = 2; at < columns.length; at++) found.values[at - 2] = columns[at].read(place) as number;
    return found;
  };
}
