/*
 * Describes the layout of a wave record and derives the class that decodes it. Fields at constant
 * offsets come first; the blocks after them start at the byte that offsetOfData gives, and each is
 * present only if its flag in included is set. Blocks have no offsets of their own, so their order
 * in the definition and their sizes decide where each one is read: the two bands come before the
 * energy spectrum although their flag has the higher bit. The spectra also vary in size, with the
 * number of bins stored in their own heads.
 */
import { defineRecord } from '../../define-record';
import { HeaderedRecord } from '../../headered-record';
import { bit, blocks, cached, f32, flags, group, matrix, optional, text, u16, u32, u8 } from '../../layout';
import { beamLabels, elementsFrom } from './dimensions';
import { dateAndTime } from './date-and-time';

/**
 * The part of a record that decides where the blocks start and which are there. It is written out
 * by hand because the type of WaveData is derived from the definition that contains these
 * callbacks, so they can't name that type without a circle. The keys of included have to match the
 * flag names at byte 2 of the definition.
 */
interface Contents {
  readonly offsetOfData: number;
  readonly included: Readonly<
    Record<
      'waveParameters' | 'energySpectra' | 'waveBand' | 'fourierSpectra' | 'waveDirectionSpectra',
      boolean
    >
  >;
}
/**
 * Makes the condition for an optional block, which is evaluated for each record. One flag governs
 * both bands, so they are present or absent together. With bits 0 and 2 set, the wave parameters
 * take 100 bytes from offsetOfData on, the swell band starts at +100 and the sea band at +152.
 * With bit 2 alone, the swell band starts at offsetOfData itself. A wrong size in one block would
 * therefore shift the blocks behind it.
 */
const has = (flag: keyof Contents['included']) => (record: Contents) => record.included[flag];
/**
 * Shared by the six optional blocks, so that a set flag isn't enough for any of them: the block
 * also has to begin within the record's data.
 */
const absence = { mustBeginInData: true };

/** The instrument writes -9 if it could not estimate a value. */
const estimate = { convert: (stored: number) => (stored === -9 ? NaN : stored) };

/** The waves within a band of frequencies. Only the sea band marks values that could not be estimated. */
const waveBand = (band: string, scaling = {}) =>
  group(
    0,
    {
      lowFrequency: f32(0, { unit: 'Hz', description: `Lower limit of the ${band} band` }),
      highFrequency: f32(4, { unit: 'Hz', description: `Upper limit of the ${band} band` }),
      height0: f32(8, { ...scaling, unit: 'm', description: 'Spectral significant wave height of the band' }),
      periodMean: f32(12, { ...scaling, unit: 's', description: 'Mean period, spectrum based' }),
      periodPeak: f32(16, { ...scaling, unit: 's', description: 'Peak period' }),
      directionAtPeakPeriod: f32(20, {
        ...scaling,
        unit: 'deg',
        description: 'Direction at the peak period',
      }),
      waveDirectionMean: f32(24, { ...scaling, unit: 'deg', description: 'Mean wave direction' }),
      spreadingAtPeakPeriod: f32(28, {
        ...scaling,
        unit: 'deg',
        description: 'Spreading at the peak period',
      }),
    },
    { bytes: 52 },
  );

/**
 * A constant of its own because it is used twice: as a field in the head of each spectrum, and as
 * the length of the rows in that spectrum's matrix. Byte 12 counts from the start of the block, so
 * each spectrum is read with its own number of bins. The default in the description isn't assumed
 * anywhere. With 98 bins, the energy spectrum takes 36 + 4 × 98 = 428 bytes and the four Fourier
 * rows 36 + 16 × 98 = 1604.
 */
const numberOfBins = u16(12, 'Number of spectral bins (default 98)');

/** The frequencies of a spectrum's bins. The spectrum's rows follow at byte 36. */
const spectrumHead = {
  lowFrequency: f32(0, { unit: 'Hz', description: 'Frequency of the first bin' }),
  highFrequency: f32(4, { unit: 'Hz', description: 'Frequency of the last bin' }),
  stepFrequency: f32(8, { unit: 'Hz', description: 'Distance between the bins' }),
  numberOfBins,
};
/**
 * The shape of a spectrum's matrix: a constant number of rows, and as many columns as the record
 * says. The rows are stored one after the other, so with 4 rows of 2 bins the third row starts at
 * byte 36 + 4 × 4 = 52 of the block. The type parameter and the const assertion keep the row count
 * as a literal type instead of a plain number.
 */
const spectrumRows = <Rows extends number>(rows: Rows) => [rows, numberOfBins] as const;

/**
 * The blocks whose bins get frequencies as positions when stored. The names must be those of the
 * fields in the definition, because alongBins looks the block up by name. The Fourier coefficients
 * aren't among them: their storage is a constant object without positions.
 */
type SpectrumName = 'energySpectrum' | 'waveDirection';
/**
 * Describes how a spectrum is stored. The result is a function because the positions of the bins
 * depend on values in the record, which aren't known when the layout is defined. The rows of the
 * matrix become the beam dimension, so the number of rows given here has to agree with the one
 * given to spectrumRows: 1 for the energy spectrum, 2 for the wave direction.
 */
const alongBins =
  <Name extends SpectrumName>(name: Name, rows: number) =>
  (
    record: Readonly<
      Record<Name, Partial<Record<'lowFrequency' | 'stepFrequency' | 'numberOfBins', number>>>
    >,
  ) => {
    // A head without these members counts as one with 0 bins. The defaults replace only undefined,
    // so a stored -9 passes through as a frequency. They also don't cover the block itself:
    // record[name] has to be an object, or the destructuring throws.
    const { lowFrequency = 0, stepFrequency = 0, numberOfBins: bins = 0 } = record[name];
    // The positions follow from the first frequency, the step and the count; highFrequency isn't
    // used. A head with 0.02 Hz, a step of 0.01 Hz and 98 bins describes bins up to 0.02 + 97 ×
    // 0.01 = 0.99 Hz.
    return {
      dimensions: ['beam', 'time', 'bin'],
      beamLabels: beamLabels(rows),
      ...elementsFrom(lowFrequency, stepFrequency, bins),
    };
  };

/** The instrument's analysis of the waves in one burst. */
export class WaveData extends defineRecord(
  HeaderedRecord,
  { className: 'WaveData', validIds: [48], idLabels: { 48: 'Processed Waves' } },
  {
    version: u8(0, { level: 'hide', description: 'Version of the record definition. Should be 1.' }),
    offsetOfData: u8(1, {
      level: 'hide',
      unit: 'bytes',
      description: 'Number of bytes from start of record to start of data fields.',
    }),
    included: cached(
      flags(
        2,
        {
          waveParameters: bit(0, 'Wave parameters included'),
          energySpectra: bit(1, 'Energy spectrum included'),
          waveBand: bit(2, 'Swell and sea bands included'),
          fourierSpectra: bit(3, 'Fourier coefficients included'),
          waveDirectionSpectra: bit(4, 'Directional spectra included'),
        },
        { level: 'hide' },
      ),
    ),
    serialNumber: u32(4, { level: 'basic', description: 'Instrument serial number' }),
    ...dateAndTime(8),
    waveCounter: u16(16, { level: 'basic', description: 'Wave measurement counter, counting from 1' }),
    error: cached(
      flags(
        18,
        {
          noPressure: bit(0, 'No pressure'),
          lowPressure: bit(1, 'Low pressure'),
          lowAmp: bit(2, 'Low amplitude'),
          whiteNoise: bit(3, 'White noise'),
          unreasonableEstimation: bit(4, 'Unreasonable estimation'),
          neverProcessed: bit(5, 'Never processed'),
          astOutOfBound: bit(6, 'AST out of bound'),
          directionAmbiguity: bit(7, 'Direction ambiguity'),
          noPressurePeak: bit(8, 'No pressure peak'),
          close2Clip: bit(9, 'Close to clip'),
          astHeightLoss: bit(10, 'AST height loss'),
          highTilt: bit(11, 'High tilt'),
          correlation: bit(12, 'Correlation'),
        },
        { level: 'basic' },
      ),
    ),
    waveStatus: flags(22, { activeConfiguration: bit(16, 'Active configuration') }, { level: 'hide' }),
    spectrumType: u8(26, {
      texts: ['pressure', 'velocity', 'auto depth', 'AST only'],
      refusal: 'Unrecognized spectrum type.',
      level: 'basic',
      description: [
        'Spectrum type used in processing. Values may be:',
        '0: Pressure',
        '1: Velocity',
        '2: Auto depth',
        '3: AST only',
      ],
    }),
    processingMethod: u8(27, {
      texts: { 1: 'PUV', 2: 'SUV', 3: 'MLM', 4: 'MLMST' },
      refusal: 'Unrecognized processing method.',
      level: 'basic',
      description: 'Processing method for direction. 2 = SUV , 4 = MLMST',
    }),
    targetCell: u8(28, 'Target cell'),
    numberOfNoDetects: u16(30, { level: 'basic', description: 'Number of no-detects' }),
    numberOfBadDetects: u16(32, { level: 'basic', description: 'Number of bad detects' }),
    cutOffFrequency: f32(34, {
      level: 'basic',
      unit: 'Hz',
      description: 'Directional estimates are valid for frequencies below it',
    }),
    processingTime: f32(38, { unit: 's', description: 'Duration of the processing' }),
    numberOfZeroCrossings: u16(42, { level: 'basic', description: 'Number of wave zero crossings' }),
    versionString: text(44, 4, { level: 'hide', description: 'Version as text' }),
    ...blocks((record: Contents) => record.offsetOfData, {
      waveData: optional(
        has('waveParameters'),
        group(
          0,
          {
            height0: f32(0, { unit: 'm', description: 'Spectral significant wave height' }),
            height3: f32(4, { unit: 'm', description: 'AST significant (33 %) wave height' }),
            height10: f32(8, { unit: 'm', description: 'AST wave height of the top 10 %' }),
            heightMax: f32(12, { unit: 'm', description: 'AST maximum wave height of the wave ensemble' }),
            heightMean: f32(16, { unit: 'm', description: 'AST mean wave height of the wave ensemble' }),
            periodMean: f32(20, { unit: 's', description: 'Mean period, spectrum based' }),
            periodPeak: f32(24, { unit: 's', description: 'Peak period' }),
            periodZ: f32(28, { unit: 's', description: 'AST mean zero-crossing period' }),
            period3: f32(32, { unit: 's', description: 'Mean 1/3 period' }),
            period10: f32(36, { unit: 's', description: 'Mean 1/10 period' }),
            periodMax: f32(40, { unit: 's', description: 'Period of the maximum wave' }),
            periodEnergy: f32(44, { unit: 's', description: 'Wave energy period' }),
            directionAtPeakPeriod: f32(48, { unit: 'deg', description: 'Direction at the peak period' }),
            spreadingAtPeakPeriod: f32(52, { unit: 'deg', description: 'Spreading at the peak period' }),
            waveDirectionMean: f32(56, { unit: 'deg', description: 'Mean wave direction' }),
            unidirectivityIndex: f32(60, 'Unidirectivity index, 0 to 1'),
            pressureMean: f32(64, { unit: 'm', description: 'Mean pressure during the burst' }),
            currentSpeedMean: f32(68, {
              unit: 'm/s',
              description: 'Mean current speed over the wave cells',
            }),
            currentDirectionMean: f32(72, {
              unit: 'deg',
              description: 'Mean current direction over the wave cells',
            }),
            astDistanceMean: f32(76, { unit: 'm', description: 'Mean AST distance during the burst' }),
          },
          { level: 'basic', bytes: 100 },
        ),
        absence,
      ),
      waveBandsSwell: optional(has('waveBand'), waveBand('swell'), absence),
      waveBandsSea: optional(has('waveBand'), waveBand('sea', estimate), absence),
      energySpectrum: optional(
        has('energySpectra'),
        group(0, {
          ...spectrumHead,
          data: matrix(36, spectrumRows(1), f32(0, estimate), {
            unit: 'cm^2/Hz',
            description: 'The energy spectrum',
            storage: alongBins('energySpectrum', 1),
          }),
        }),
        absence,
      ),
      fourierCoefficients: optional(
        has('fourierSpectra'),
        group(0, {
          ...spectrumHead,
          coefficients: matrix(36, spectrumRows(4), f32(0, estimate), {
            description: 'The Fourier coefficients A1, B1, A2 and B2, from -1 to 1',
            storage: { dimensions: ['beam', 'time', 'bin'], beamLabels: beamLabels() },
          }),
        }),
        absence,
      ),
      waveDirection: optional(
        has('waveDirectionSpectra'),
        group(
          0,
          {
            ...spectrumHead,
            data: matrix(36, spectrumRows(2), f32(0, estimate), {
              description: 'The directional spectrum and the directional spread spectrum',
              storage: alongBins('waveDirection', 2),
            }),
          },
          { level: 'basic' },
        ),
        absence,
      ),
    }).fields,
  },
) {}
