/*
 * Builds spectrum records, which begin differently from the other records: the serial number is at
 * offset 4 and the time is stored as calendar fields. For this reason `buildSpectrum` uses a
 * `RecordWriter` directly instead of `startData`. It works out the size from the beams and bins,
 * has three helpers fill the fixed part of 76 bytes, and then adds the optional block of spectrum
 * data. Most values are stored as scaled integers.
 */
import { DEFAULT_SERIAL_NUMBER, DEFAULT_TIME } from './common';
import { RecordWriter, type FrameOptions, type Vector } from './frame';

const CONFIGURATION = {
  hasPressureSensor: 0,
  hasTemperatureSensor: 1,
  hasCompassSensor: 2,
  hasTiltSensor: 3,
  hasSpectrumData: 15,
} as const;

const ERRORS = {
  dataRetrievalFIFOError: 0,
  dataRetrievalOverflow: 1,
  dataRetrievalUnderrun: 2,
  dataRetrievalSamplesMissing: 3,
  measurementNotFinished: 4,
  sensorReadFailure: 5,
} as const;

const EXTENDED_STATUS = {
  procIdle3: 0,
  procIdle6: 1,
  procIdle12: 2,
  ethernetPoweredSystem: 7,
  fileSystemFlush: 13,
  internalProcessing: 14,
  hasExtendedStatus: 15,
} as const;

const ORIENTATIONS = { XUP: 0, XDOWN: 1, YUP: 2, YDOWN: 3, ZUP: 4, ZDOWN: 5, AHRS: 7 } as const;

/**
 * Pressure is in decibars here but in bars in the INS and fast pressure records, so the defaults
 * of 50 and 5 are the same pressure.
 */
interface SpectrumValues extends FrameOptions {
  version?: number;
  /** Milliseconds since 1970, stored in steps of 0.1 ms. */
  time?: number;
  serialNumber?: number;
  configuration?: Partial<Record<keyof typeof CONFIGURATION, boolean>>;
  error?: Partial<Record<keyof typeof ERRORS, boolean>>;
  statusExtended?: Partial<Record<keyof typeof EXTENDED_STATUS, boolean>>;
  orientation?: keyof typeof ORIENTATIONS;
  /** Meters per second. */
  speedOfSound?: number;
  /** Degrees Celsius. */
  temperature?: number;
  /** Decibar. */
  pressure?: number;
  /** Degrees. */
  heading?: number;
  pitch?: number;
  roll?: number;
  /** Meters. */
  cellSize?: number;
  blanking?: number;
  /** Volts. */
  batteryVoltage?: number;
  magnetometer?: Vector;
  /** In units of gravity. */
  accelerometer?: Vector;
  /** Meters per second. */
  ambiguityVelocity?: number;
  ensembleCounter?: number;
  /** Hertz. */
  startFrequency?: number;
  stepFrequency?: number;
  /** Decibels: one list for each beam, all with the same length. A value that is not finite is stored as missing. */
  frequencyData?: readonly (readonly number[])[];
}

const OFFSET_OF_DATA = 76;
const SPECTRUM_HEADER = 64;

export function buildSpectrum(values: SpectrumValues = {}): Uint8Array {
  const beams = values.frequencyData ?? [
    [20, 25, 30, 25],
    [21, 26, 31, 26],
    [22, 27, 32, 27],
  ];
  const configuration = {
    hasPressureSensor: true,
    hasTemperatureSensor: true,
    hasCompassSensor: true,
    hasTiltSensor: true,
    hasSpectrumData: true,
    ...values.configuration,
  };
  // The first beam sets the number of bins for the others; without beams it is 0.
  const bins = beams[0]?.length ?? 0;
  // By default the block takes 64 + 2 * 3 * 4 = 88 bytes. Without spectrum data the record ends
  // after the fixed part.
  const block = configuration.hasSpectrumData ? SPECTRUM_HEADER + 2 * beams.length * bins : 0;
  const data = new RecordWriter(OFFSET_OF_DATA + block, values);
  data.u8(0, values.version ?? 3);
  data.u8(1, OFFSET_OF_DATA);
  data.flags(2, CONFIGURATION, configuration);
  data.u32(4, values.serialNumber ?? DEFAULT_SERIAL_NUMBER);
  writeCalendar(data, values.time ?? DEFAULT_TIME);
  writeSensors(data, values);
  // Beams take the upper 3 bits and bins the lower 13, so 3 beams of 4 bins give 0x6004. More than
  // 8191 bins would spill into the number of beams.
  data.u16(30, (beams.length << 13) | bins);
  writeStatus(data, values);
  if (configuration.hasSpectrumData) {
    data.float(OFFSET_OF_DATA, values.startFrequency ?? 400_000, values.stepFrequency ?? 1000);
    data.samples(OFFSET_OF_DATA + SPECTRUM_HEADER, beams.flat(), 0.01);
  }
  return data.finish(32);
}

function writeCalendar(data: RecordWriter, time: number): void {
  const date = new Date(time);
  // Years count from 1900 and months from 0: May 2024 is stored as 124 and 4. The UTC getters keep
  // the bytes independent of the computer's time zone.
  data.u8(8, date.getUTCFullYear() - 1900);
  data.u8(9, date.getUTCMonth());
  data.u8(10, date.getUTCDate());
  data.u8(11, date.getUTCHours());
  data.u8(12, date.getUTCMinutes());
  data.u8(13, date.getUTCSeconds());
  // Steps of 0.1 ms, so 250 ms become 2500.
  data.u16(14, Math.floor((time % 1000) * 10));
}

function writeSensors(data: RecordWriter, values: SpectrumValues): void {
  const magnetometer = values.magnetometer ?? { x: 150, y: 20, z: 480 };
  const accelerometer = values.accelerometer ?? { x: 0, y: 0, z: 1 };
  data.u16(16, (values.speedOfSound ?? 1482) * 10);
  data.i16(18, (values.temperature ?? 7.5) * 100);
  data.u32(20, (values.pressure ?? 50) * 1000);
  // Unsigned, because headings above 327.67 degrees would not fit into a signed field in
  // hundredths. Pitch and roll can be negative and are signed.
  data.u16(24, (values.heading ?? 123.5) * 100);
  data.i16(26, (values.pitch ?? -2.25) * 100);
  data.i16(28, (values.roll ?? 1.5) * 100);
  data.u16(32, (values.cellSize ?? 1) * 1000);
  data.u16(34, (values.blanking ?? 0.5) * 1000);
  data.u8(36, 50); // nominal correlation
  // Steps of 0.2 degrees from -4. `u8` doesn't round: 7.5 degrees give 57.5, which is stored as 57
  // and reads back as 7.4.
  data.u8(37, ((values.temperature ?? 7.5) + 4) * 5);
  data.u16(38, (values.batteryVoltage ?? 24) * 10);
  [magnetometer.x, magnetometer.y, magnetometer.z].forEach((value, index) => data.i16(40 + 2 * index, value));
  // 1 g is stored as 16384, so values must stay below 2 g to fit into 16 bits.
  [accelerometer.x, accelerometer.y, accelerometer.z].forEach((value, index) =>
    data.i16(46 + 2 * index, value * 16384),
  );
}

function writeStatus(data: RecordWriter, values: SpectrumValues): void {
  data.u16(52, (values.ambiguityVelocity ?? 3) * 1000);
  // Four bits for each data set, with the first in the lowest bits.
  data.u16(54, 0x0321); // data set k comes from beam k
  data.i8(58, -3); // velocities are scaled by 10^-3
  // In thousandths of a degree, 16 bits reach just 32.767 degrees; the next field holds the same
  // temperature in hundredths.
  data.i16(60, (values.temperature ?? 7.5) * 1000);
  data.i16(62, (values.temperature ?? 7.5) * 100);
  data.flags(64, ERRORS, values.error ?? {});
  data.flags(66, EXTENDED_STATUS, { hasExtendedStatus: true, ...values.statusExtended });
  // Woken by power, with a fixed orientation.
  data.u32(68, ((1 << 28) | (ORIENTATIONS[values.orientation ?? 'AHRS'] << 25)) >>> 0);
  data.u32(72, values.ensembleCounter ?? 1);
}
