/*
 * Describes the record that holds raw echosounder samples, under one id for received data and
 * another labelled Tx. A fixed part gives the time, errors, status and sampling rate. The samples
 * start at offsetOfData, and numberOfComplexSamples says how many there are. Each takes eight
 * bytes, two signed 32-bit integers that are scaled to fractions from -1 to just below 1.
 */
import { defineRecord } from '../../define-record';
import { HeaderedRecord } from '../../headered-record';
import { bits, cached, f32, fromOffsetOfData, group, i32, list, u32, u8 } from '../../layout';
import { firstWakeUpStates } from '../../wake-up';
import { dataErrors } from '../shared/data-errors';
import { dateAndTime } from '../shared/date-and-time';

/**
 * Shared by the descriptions of the current and the previous wake-up state. The codes have to
 * agree with the positions in firstWakeUpStates, which supplies the texts: 2 is read as Break and
 * 3 as RTC alarm.
 */
const wakeUpCodes = ['0 = Bad power', '1 = Power applied', '2 = Break', '3 = RTC alarm'];

/**
 * The one field on which the length of the sample list and its storage depend.
 */
interface Samples {
  readonly numberOfComplexSamples: number;
}

/** The echosounder's unprocessed samples. Only these records can be longer than 64 kB. */
export class EchosounderRawData extends defineRecord(
  HeaderedRecord,
  {
    className: 'EchosounderRawData',
    validIds: [35, 36],
    idLabels: { 35: 'Echo Sounder Raw', 36: 'Echo Sounder Raw Tx' },
  },
  {
    version: u8(0, {
      level: 'hide',
      description: ['Version number of the Data Record Definition.', 'Should be 1.'],
    }),
    offsetOfData: u8(1, {
      level: 'hide',
      unit: 'bytes',
      description: 'Number of bytes from start of data to start of samples.',
    }),
    ...dateAndTime(2),
    error: cached(group(10, dataErrors)),
    status: cached(
      group(12, {
        wakeUpState: bits(28, 4, { texts: firstWakeUpStates, description: ['Wakeup state', ...wakeUpCodes] }),
        orientation: bits(25, 3, {
          texts: { 4: 'UP', 5: 'DOWN', 7: 'AHRS' },
          description: ['Orientation', '4 = UP', '5 = DOWN', '7 = AHRS'],
        }),
        autoOrientation: bits(22, 3, {
          texts: ['Fixed', 'Auto', 'Auto3D', 'AHRS3D'],
          description: ['Automatic orientation', '0 = Fixed', '1 = Auto', '2 = Auto3D', '3 = AHRS3D'],
        }),
        prevWakeUpState: bits(18, 4, {
          texts: firstWakeUpStates,
          description: ['Previous wakeup state', ...wakeUpCodes],
        }),
        lastMeasLowVoltageSkip: bits(17, 1, ['0 = not skipped', '1 = skipped due to low voltage']),
        activeConfiguration: bits(16, 1, ['0 = first configuration', '1 = alternate configuration']),
        echoIndex: bits(12, 4, ['0 = FREQ1', '1 = FREQ2', '2 = FREQ3']),
        telemetryData: bits(11, 1, ['0 = regular data', '1 = telemetry data (i.e. SETTM* commands)']),
        boostRunning: bits(10, 1, 'Whether the boost ran during the battery measurement'),
        echoFreqBin: bits(5, 5, 'Echogram bin number with a binned frequency response'),
        imuGyrClip: bits(4, 1, 'not in use'),
        imuMagClip: bits(3, 1, 'not in use'),
        imuAccClip: bits(2, 1, 'not in use'),
        bdScaling: bits(1, 1, 'Hard coded to 1, indicating cm scaling of blanking distance'),
      }),
    ),
    serialNumber: u32(16, 'Instrument serial number from factory.'),
    numberOfComplexSamples: u32(20, 'Number of complex samples that follow'),
    startSampleIndex: u32(
      24,
      'Sample at the configured blanking distance, computed with a nominal sound speed of 1500 m/s',
    ),
    rawSampleRate: f32(28, { unit: 'Hz', description: 'Sampling rate of the raw data' }),
    ...fromOffsetOfData({
      echosounderRawData: list(
        0,
        (record: Samples) => record.numberOfComplexSamples,
        list(0, 2, i32(0, { times: 2 ** -31 })),
        {
          type: 'Matrix',
          complex: true,
          description: [
            'Complex samples, real part first',
            'Each part is a signed 32-bit fraction, whose increments represent 2^-31.',
          ],
          // Storage puts the real and imaginary parts in the first dimension, whereas the record's
          // value is a list of pairs, one for each sample. The lengths leave out time and give
          // component and sample. A chunk holds at most 1000 samples: 8750 samples give chunks of
          // [2, 1000], but two samples give [2, 2], so that a chunk is not longer than the data.
          storage: ({ numberOfComplexSamples: count }: Samples) => ({
            dimensions: ['component', 'time', 'sample'],
            lengths: [2, count],
            chunkLengths: [2, Math.min(1000, count)],
            lastDimStartStepCount: [0, 0.1, count],
            complex: true,
          }),
        },
      ),
    }),
  },
) {}
