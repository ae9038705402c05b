/*
 * Describes the byte layout of an averaged current profile, from which `defineRecord` builds the
 * base class of `CurrentProfileDataV7`. A record has two parts: fields at fixed offsets, then
 * optional blocks that begin at `offsetOfData`. The fixed part controls how the blocks are read:
 * `includedData` decides which ones exist, `beamsCoordsCells` holds the beam and cell counts, and
 * `velocityScaling` turns stored velocities into m/s. A wrong offset among those fields therefore
 * spoils the blocks too, not just one value. Bit tables, error flags and the time come from
 * neighbouring modules, some of which other records can share.
 */
import { coordinateAxisLabels } from '../../axis-labels';
import { defineRecord } from '../../define-record';
import { HeaderedRecord } from '../../headered-record';
import {
  bit,
  bits,
  blocks,
  cached,
  f32,
  flags,
  group,
  i16,
  list,
  matrix,
  optional,
  u16,
  u32,
  u8,
} from '../../layout';
import {
  autoOrientation,
  cellQuality,
  includedBlocks,
  instrumentConfig,
  measurementNotFinished,
} from './averaged-profile';
import { retrievalErrors, tagErrors } from './data-errors';
import { dateAndTime } from './date-and-time';
import { alongAxesAndCells, alongBeamsAndCells, alongCells, cells, perBeamAndCell } from './profile';
import { wakeUpCodes, wakeUpStates } from '../../wake-up';

/**
 * The part of a record that the block definitions need in order to find their data. The callbacks
 * below are arguments to the call that creates the base class, so naming `CurrentProfileDataV7` as
 * their parameter type would make the class type depend on itself. This small structural type
 * breaks that circle. It has to agree with the fields of the same names in the layout: if
 * `offsetOfData` or a flag is renamed there, it must be renamed here as well.
 */
interface Contents {
  /**
   * Where the optional blocks begin, counted in bytes from the start of the record. The last fixed
   * field, `nominalCorrelation`, is a 16-bit number at byte 158, so the fixed part described here
   * ends at 160, which is also the value in the test record. The blocks use the stored number and
   * not a constant 160, so a record with a longer fixed part still has its blocks read from the
   * right place. Inside a block, offsets start again at 0.
   */
  readonly offsetOfData: number;
  /**
   * Tells which blocks are present, and names just the flags that a block below depends on. The
   * altimeter and battery flags, bits 5 and 6 of the same word, are decoded too, but no block here
   * asks for them. Don't confuse this with `validData`: that word says whether a value can be
   * relied on and has no influence on what is decoded. In the test record the serial number is
   * flagged as not valid, yet `serialNumber` still reads 300123.
   */
  readonly includedData: Readonly<
    Record<
      | 'velocityIncluded'
      | 'amplitudeIncluded'
      | 'correlationIncluded'
      | 'percentageGoodIncluded'
      | 'qualityIncluded'
      | 'ctdIncluded'
      | 'stmIncluded',
      boolean
    >
  >;
}
/**
 * Makes the condition that `optional` takes for a block. The layout is defined once, before there
 * is a record to look at, so the flag can't be tested here; the returned function tests it later
 * on the record it is given. For example, `has('ctdIncluded')` returns a function that is true
 * when bit 7 of the word at byte 8 is set, which is 0x80. Since the parameter is limited to the
 * keys of `includedData`, a misspelled flag fails to compile instead of making a block vanish
 * without notice.
 */
const has = (flag: keyof Contents['includedData']) => (record: Contents) => record.includedData[flag];

/** An averaged current profile. */
export class CurrentProfileDataV7 extends defineRecord(
  HeaderedRecord,
  { className: 'CurrentProfileDataV7', validIds: [38], idLabels: { 38: 'Average Velocity DF7' } },
  {
    version: u8(0, { level: 'hide', precision: 2, description: 'Revision number.' }),
    instrumentType: u8(1, {
      level: 'hide',
      description: [
        'Type of instrument.',
        '0x30 - Gen. 2 Quellaro and 1 MHz 2D Ambrelo',
        '0x40 - Gen. 2 UVRA and 400 kHz 2D Ambrelo',
      ],
    }),
    offsetOfData: u16(2, {
      level: 'hide',
      unit: 'bytes',
      description: 'Number of bytes from start of record to start of non-common data fields.',
    }),
    instrumentConfig: group(4, instrumentConfig, { level: 'hide', bytes: 4 }),
    includedData: cached(
      flags(
        8,
        {
          ...includedBlocks,
          altimeterIncluded: bit(5, 'Altimeter data included'),
          rechargeBatteryIncluded: bit(6, 'Information if the battery needs recharging is included'),
          ctdIncluded: bit(7, 'Information if CTD data is included'),
          stmIncluded: bit(8, 'Information if STM data is included'),
        },
        { level: 'hide' },
      ),
    ),
    validData: flags(
      12,
      {
        serialNumber: bit(0, 'Serial number is valid'),
        dateAndTime: bit(1, 'Year, month, day, hour, second is valid'),
        microSeconds: bit(2, 'Microseconds data is valid'),
        speedOfSound: bit(3, 'Speed of sound is valid'),
        waterTemperature: bit(4, 'Water temperature is valid'),
        pressure: bit(5, 'Pressure data included'),
        absPressure: bit(6, 'Absolute pressure data included'),
        heading: bit(7, 'Heading is valid'),
        pitch: bit(8, 'Pitch is valid'),
        roll: bit(9, 'Roll is valid'),
        stdDevPressure: bit(10, 'Standard deviation pressure is valid'),
        stdDevHeading: bit(11, 'Standard deviation heading is valid'),
        stdDevPitch: bit(12, 'Standard deviation pitch is valid'),
        stdDevRoll: bit(13, 'Standard deviation roll is valid'),
        numBeams: bit(14, 'Number of beams is valid'),
        coordinateSyst: bit(15, 'Coordinate system is valid'),
        numCells: bit(16, 'Number of cells is valid'),
        cellSize: bit(17, 'Cell size is valid'),
        blanking: bit(18, 'Blanking is valid'),
        batteryVoltage: bit(19, 'Battery voltage is valid'),
        temperaturePressureSensor: bit(20, 'Temperature in pressure sensor data is valid'),
        temperatureMagnetometer: bit(21, []),
        temperatureRealTimeClock: bit(22, 'Temperature in real time clock is valid'),
        magnetometerRaw: bit(23, 'Magnetometer raw data is valid'),
        accelerometerRaw: bit(24, 'Accelerometer raw data is valid'),
        ambiguityVelocity: bit(25, 'Ambiguity velocity is valid'),
        velocityScale: bit(26, 'Velocity scale is valid'),
        powerLevel: bit(27, 'Power level is valid'),
        error: bit(28, 'Error is valid'),
        status: bit(29, 'Status is valid'),
        depthAverageSpeed: bit(30, 'Depth average speed is valid'),
        depthAverageDirection: bit(31, 'Depth average direction is valid'),
        numAvgdPings: bit(32, 'Number of averaged pings data is valid'),
        nominalCorrelation: bit(33, 'Nominal correlation is valid'),
        ctdTemperature: bit(34, 'CTDtemperature is valid'),
        ctdPressure: bit(35, 'CTDpressure is valid'),
        ctdConductivity: bit(36, 'CTDconductivity is valid'),
        stmValues: bit(37, 'STMvalues is valid'),
      },
      { level: 'hide' },
    ),
    serialNumber: u32(20, 'Instrument serial number from factory.'),
    ...dateAndTime(24),
    soundSpeed: f32(32, { unit: 'm/s', description: 'Configured or measured sound velocity.' }),
    temperature: f32(36, {
      level: 'basic',
      unit: '°C',
      precision: 2,
      description: 'Reading from the temperature sensor.',
    }),
    pressure: f32(40, { level: 'basic', unit: 'dBar', precision: 3, description: 'Pressure measurement.' }),
    absPressure: f32(44, { unit: 'dBar', precision: 3, description: 'Absolute pressure measurement..' }),
    heading: f32(48, { level: 'basic', unit: 'deg', precision: 2, description: 'Heading measurement' }),
    pitch: f32(52, { level: 'basic', unit: 'deg', precision: 2, description: 'Pitch measurement' }),
    roll: f32(56, { level: 'basic', unit: 'deg', precision: 2, description: 'Roll measurement' }),
    stdDevData: group(
      60,
      {
        pressure: f32(0, { unit: 'dBar', precision: 3, description: 'Standard deviation on pressure data' }),
        heading: f32(4, { unit: 'deg', precision: 2, description: 'Standard deviation on heading data' }),
        pitch: f32(8, { unit: 'deg', precision: 2, description: 'Standard deviation on pitch data' }),
        roll: f32(12, { unit: 'deg', precision: 2, description: 'Standard deviation on roll data' }),
      },
      { level: 'basic' },
    ),
    beamsCoordsCells: cached(
      group(76, {
        numberOfBeams: u8(0, { name: 'nBeams', description: 'Number of beams used.' }),
        coordinateSystem: u8(1, {
          texts: ['ENU', 'XYZ', 'BEAM'],
          name: 'coordinateSystem',
          description: ['Coordinate system:', 'b00 = ENU', 'b01 = XYZ', 'b10 = BEAM', 'b11 = not used'],
        }),
        numberOfCells: u16(2, { name: 'nCells', description: 'The number of cells' }),
      }),
    ),
    cellSize: f32(80, { unit: 'm', precision: 3, description: 'The size of each cell' }),
    blanking: f32(84, { unit: 'm', precision: 3, description: 'Blanking distance' }),
    batteryVoltage: f32(88, { level: 'basic', unit: 'V', precision: 2, description: 'Battery voltage' }),
    pressureSensorTemperature: f32(92, {
      unit: '°C',
      precision: 2,
      description: 'Temperature measured by the pressure sensor',
    }),
    magnetometerTemperature: f32(96, {
      unit: '°C',
      precision: 2,
      description: 'Temperature measured by the magnetometer',
    }),
    realTimeClockTemperature: f32(100, {
      unit: '°C',
      precision: 2,
      description: 'Temperature measured by the real time clock',
    }),
    magnetometer: group(104, {
      x: f32(0, 'raw X axis value in last measurement interval'),
      y: f32(4, 'raw Y axis value in last measurement interval'),
      z: f32(8, 'raw Z axis value in last measurement interval'),
    }),
    accelerometer: group(116, {
      x: f32(0, 'raw X axis value in last measurement interval'),
      y: f32(4, 'raw Y axis value in last measurement interval'),
      z: f32(8, 'raw Z axis value in last measurement interval'),
    }),
    ambiguityVelocity: f32(128, { unit: 'm/s', description: 'Ambiguity velocity' }),
    velocityScaling: f32(132, 'Scale velocity data to m/s'),
    powerLevel: f32(136, { level: 'hide', unit: 'dB', description: 'Power level' }),
    error: cached(
      flags(
        140,
        {
          ...retrievalErrors(measurementNotFinished),
          ...tagErrors,
        },
        { level: 'hide' },
      ),
    ),
    status: cached(
      group(144, {
        isAvgdData: bit(0, 'True if data is average'),
        activeConfiguration: bit(1, 'True if active configuration'),
        lastMeasLowVoltageSkip: bit(2, 'Last measured low voltage skip'),
        inAir: bit(3, 'True if instrument is in air'),
        prevWakeUpState: bits(16, 4, {
          texts: wakeUpStates,
          description: wakeUpCodes,
        }),
        autoOrientation,
        orientation: bits(24, 3, {
          texts: { 4: 'UP', 5: 'DOWN', 7: 'AHRS' },
          description: ['Bit 24-26: Orientation', '4: "UP"', '5: "DOWN" ', '7: "AHRS"'],
        }),
        wakeUpState: bits(28, 4, {
          texts: wakeUpStates,
          description: wakeUpCodes,
        }),
      }),
    ),
    avgDepthSpeed: f32(148, { unit: 'm/s', description: 'Average depth speed' }),
    avgDepthDirection: f32(152, { unit: 'deg', description: 'Average depth direction' }),
    numAvgPings: u16(156, 'The number of pings averaged over'),
    nominalCorrelation: u16(158, 'Nominal correlation'),
    ...blocks((record: Contents) => record.offsetOfData, {
      velocityData: optional(
        has('velocityIncluded'),
        matrix(
          0,
          perBeamAndCell,
          i16(0, {
            // The factor is a function because it is stored in each record, unlike the fixed 0.5
            // of the amplitudes. With a scaling of 0.001, a stored 1234 becomes about 1.234 m/s;
            // the factor is a 32-bit float, so the result carries its rounding. The `missing`
            // value refers to the stored integer, before scaling: -32768 comes out as -Infinity
            // and not as -32.768, whereas -32767 is scaled as usual. Code that averages or plots
            // velocities has to filter out the infinite values first. The parameter type names
            // only the one field that is needed.
            times: (record: { readonly velocityScaling: number }) => record.velocityScaling,
            missing: -32768,
          }),
          {
            name: 'vel',
            storage: alongAxesAndCells,
            level: 'basic',
            unit: 'm/s',
            precision: 3,
            description: [
              'This field exists if the Velocity data included bit of the Config byte is set.',
              'Each stored increment represents velocityScaling m/s, using the scaling float at byte position 132.',
            ],
          },
        ),
      ),
      amplitudeData: optional(
        has('amplitudeIncluded'),
        matrix(0, perBeamAndCell, u8(0, { times: 0.5 }), {
          name: 'amp',
          storage: alongBeamsAndCells,
          level: 'basic',
          unit: 'dB',
          precision: 1,
          description: [
            'This field exists if the amplitude data included bit of the Config byte is set',
            'Each increment of the stored value represents 0.5 dB.',
          ],
        }),
      ),
      correlationData: optional(
        has('correlationIncluded'),
        matrix(0, perBeamAndCell, u8(0), {
          name: 'corr',
          storage: alongBeamsAndCells,
          level: 'basic',
          unit: '%',
          description: [
            'This field exists if the Correlation data included bit of the Config byte is set',
            '[0 – 100 %]',
          ],
        }),
      ),
      percentageGoodData: optional(
        has('percentageGoodIncluded'),
        list(0, cells, u8(0), {
          name: 'pgd',
          storage: alongCells,
          level: 'basic',
          unit: '%',
          description: [
            'Percent Good Estimate per cell',
            'These fields exist if the Percentage Good data included ',
          ],
        }),
      ),
      qualityData: optional(
        has('qualityIncluded'),
        list(0, cells, group(0, cellQuality), {
          level: 'basic',
          description: [
            'Quality mask for each cell. If value is 0, all controls are passed. Otherwise, the masks show why the data is flagged. For more information see the Data Quality Control chapter.',
            'Bit 0 - Not used',
            'Bit 1 - Fish',
            'Bit 2 - Correlation',
            'Bit 3 - Pressure',
            'Bit 4 - Not used',
            'Bit 5 - Sidelobe',
            'Bit 6 - Percentage good',
            'Bit 7 - Not used',
            'Bit 8 - Bin mapping',
            'Bit 9 - Tilt',
          ],
          storage: alongCells,
        }),
      ),
      ctdData: optional(
        has('ctdIncluded'),
        group(0, {
          conductivity: f32(0, 'Conductivity measured by CTD sensor'),
          temperature: f32(4, 'Temperature measured by CTD sensor'),
          pressure: f32(8, 'Pressure measured by CTD sensor'),
        }),
        { mustBeginInData: true },
      ),
      stmData: optional(
        has('stmIncluded'),
        group(0, {
          scattering: f32(0, 'Scattering measured by STM sensor'),
          highRange: f32(4, 'High range measured by STM sensor'),
          stdDevScattering: f32(8, 'Standard deviation of scattering measured by STM sensor'),
          stdDevHighRange: f32(12, 'Standard deviation of high range measured by STM sensor'),
        }),
        { mustBeginInData: true },
      ),
    }).fields,
  },
) {
  /** The names of the rows of `velocityData`. */
  get coordinateSystemLabels(): string[] {
    // Both values come from the group at byte 76. `coordinateSystem` is already the text and not
    // the stored code, so a stored 1 arrives here as "XYZ", and the label lookup depends on the
    // spelling of the `texts` in the layout.
    const { coordinateSystem, numberOfBeams } = this.beamsCoordsCells;
    // The rows of `velocityData` are beams only in the "BEAM" system; otherwise they are axes, so
    // the labels must follow the coordinate system as well as the count. Nothing here touches the
    // velocity block, so the labels can be read even when a record does not include it. They are
    // looked up again at each access.
    return coordinateAxisLabels(this.id, coordinateSystem, numberOfBeams);
  }
}
