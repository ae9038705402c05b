/*
 * Fills gaps of the common header with the words that say how the rest of a record is to be read.
 * The bits of `configuration` decide which optional data blocks the velocity and spectrum records
 * contain, so each block's condition comes back to this cached value. Two fields cannot be scaled
 * from their own bytes: `ambiguityVelocity` takes its exponent from the header's
 * `velocityScaling`, and `blanking` takes its unit from a bit of `status`. Their callbacks receive
 * the record and read the other field by name, so renaming `velocityScaling`, `status` or that bit
 * means changing the callbacks as well.
 */
import { withFields } from '../../define-record';
import { bit, bits, cached, flags, group, powerOfTen, u16, u8 } from '../../layout';
import { ProfilerRecordHeader } from './profiler-record-header';
import { wakeUpCodes, wakeUpStates } from '../../wake-up';

/** The header with the words for the record's contents and for the instrument's status and errors. */
export abstract class ProfilerStatusRecord extends withFields(ProfilerRecordHeader, {
  configuration: cached(
    flags(
      2,
      {
        hasPressureSensor: bit(0, 'Pressure sensor value valid'),
        hasTemperatureSensor: bit(1, 'Temperature sensor value valid'),
        hasCompassSensor: bit(2, 'Compass sensor value valid'),
        hasTiltSensor: bit(3, 'Tilt sensor value valid'),
        hasExternalSensor: bit(4, 'External sensor value valid'),
        hasVelocityData: bit(5, 'Velocity data included'),
        hasAmplitudeData: bit(6, 'Amplitude data included'),
        hasCorrelationData: bit(7, 'Correlation data included'),
        hasAltimeterData: bit(8, 'Altimeter data included'),
        hasAltimeterRawData: bit(9, 'Altimeter raw data included'),
        hasAstData: bit(10, 'AST data included'),
        hasEchosounderData: bit(11, 'Echosounder data included'),
        hasAhrsData: bit(12, 'AHRS data included'),
        hasPercentageGoodData: bit(13, 'Percentage data included'),
        hasStdDevData: bit(14, 'Standard deviation data included'),
        hasSpectrumData: bit(15, 'Amplitude spectrum data included.'),
      },
      { level: 'hide' },
    ),
  ),
  temperaturePressureSensor: u8(37, {
    // Uses `convert` because the offset has to be subtracted after the scaling, which a plain
    // divisor cannot express. A stored 0 gives -4 °C, 120 gives 120 / 5 - 4 = 20 °C, and the
    // largest byte, 255, gives 47 °C, so readings outside -4 to 47 °C cannot be represented.
    convert: (stored) => stored / 5 - 4,
    unit: '°C',
    precision: 2,
    description: [
      'Temperature of pressure sensor: T=(Val/5)-4.0',
      'Each stored increment represents 0.2 °C before applying the -4 °C offset.',
    ],
  }),
  ambiguityVelocity: u16(52, {
    // The exponent is a signed byte of the same record, so the factor can differ from one record
    // to the next and must not be kept across records. With a `velocityScaling` of -3, a stored
    // 5000 means 5 m/s; with -4 it means 0.5 m/s. `velocityData` in `VelocityDataV3` is scaled
    // with the same exponent, which keeps the two comparable. The parameter type asks for that one
    // field only, so any record that has it fits.
    times: (record: { readonly velocityScaling: number }) => powerOfTen(record.velocityScaling),
    unit: 'm/s',
    precision: 3,
    description: [
      'Ambiguity velocity, corrected for sound velocity, scaled according to Velocity scaling.',
      'Each stored increment represents 10^(velocityScaling) m/s.',
    ],
  }),
  statusExtended: flags(66, {
    procIdle3: bit(0, 'Indicates that the processor Idles less than 3 percent'),
    procIdle6: bit(1, 'Indicates that the processor idles less than 6 percent'),
    procIdle12: bit(2, 'Indicates that the processor idles less than 12 percent'),
    externalSoundVelocityProbe: bit(3, 'Sound velocity probe velocity received'),
    externalHeadingPitchRollPosition: bit(
      4,
      'External heading, pitch, roll and position received from NMEA KVLNAV',
    ),
    externalHeading: bit(5, 'External heading received from NMEA input'),
    externalPitchRoll: bit(6, 'External pitch and roll received from NMEA input'),
    ethernetPoweredSystem: bit(7, 'Indicates if the system is powered via Ethernet'),
    fileSystemFlush: bit(13, 'File system flush in progress'),
    internalProcessing: bit(14, 'Internal processing in progress (e.g. wave processing)'),
    hasExtendedStatus: bit(
      15,
      'If this bit is set the rest of the word/ extended  status should be interpreted',
    ),
  }),
  status: cached(
    group(68, {
      blankingDistanceScalingInCm: bit(1, [
        'Bit 1: Scaling of blanking distance',
        '0: mm scaling',
        '1: given in cm ',
      ]),
      echosounderFrequencyBin: bits(
        5,
        5,
        'Used only on the Halvestra100 which supports up to 5 packages pr frequency index. Processing is then done on the different frequency bands.',
      ),
      boostRunning: bit(10, 'Boost running'),
      telemetryData: bit(11, 'Telemetry data'),
      echosounderIndex: bits(
        12,
        4,
        'Echosounder frequency index. Valid numbers are 0, 1 and 2 (or 0000, 0001 and 0010) referring to frequencies 1, 2 or 3 as used in SET-/GETECHO.',
      ),
      activeConfiguration: bit(16, [
        'Bit 16: Active configuration',
        '0: Settings for PLAN,BURST,AVG',
        '1: Settings for PLAN1,BURST1,AVG1',
      ]),
      lastMeasSkippedDueToLowVoltage: bit(17, [
        'Bit 17: Last measurement low voltage skip',
        '0: normal operation',
        '1: last measurement skipped due to low input voltage',
      ]),
      previousWakeupState: bits(18, 4, { texts: wakeUpStates, level: 'basic', description: wakeUpCodes }),
      autoOrientation: bits(22, 3, {
        texts: { 0: 'Fixed', 1: 'Auto', 3: 'AHRS3D' },
        description: ['0: "Fixed" Fixed orientation', '1: "Auto" Auto Up Down', '3: "AHRS3D" AHRS3D'],
      }),
      orientation: bits(25, 3, {
        texts: { 0: 'XUP', 1: 'XDOWN', 2: 'YUP', 3: 'YDOWN', 4: 'ZUP', 5: 'ZDOWN', 7: 'AHRS' },
        description: [
          '0: "XUP" Instrument x-axis defined up, heading reference axis is Z positive',
          '1: "XDOWN" Instrument x-axis defined down, heading reference axis is Z positive',
          '2: "YUP" Instrument y-axis defined up, heading reference axis is Z positive',
          '3: "YDOWN" Instrument y-axis defined down, heading reference axis is Z positive',
          '4: "ZUP" Instrument z-axis defined up, heading reference axis is X positive',
          '5: "ZDOWN" Instrument z-axis defined down, heading reference axis is X positive',
          '7: "AHRS" AHRS reports orientation any way it points. Example: Z down -> Roll = 180 deg.',
        ],
      }),
      wakeUpState: bits(28, 4, { texts: wakeUpStates, description: wakeUpCodes }),
    }),
  ),
  blanking: u16(34, {
    // The bit chooses the divisor that leads to metres: when it is set, a stored 150 is in
    // centimetres and gives 1.5 m; when it is clear, 1500 is in millimetres and gives the same 1.5
    // m. Taking the wrong branch would be off by a factor of ten, and the error would spread,
    // because `blanking` is also the starting distance for the cell and altimeter sample axes of
    // velocity records.
    divide: (record: { readonly status: { readonly blankingDistanceScalingInCm: boolean } }) =>
      record.status.blankingDistanceScalingInCm ? 100 : 1000,
    level: 'basic',
    unit: 'm',
    description: [
      'Distance from instrument to first data point on the beam.',
      'Stored in centimetres or millimetres depending on status.blankingDistanceScalingInCm.',
    ],
  }),
}) {}
