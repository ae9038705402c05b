/*
 * Decodes a record that holds one row of amplitudes per beam and one column per frequency bin. The
 * word at 30 packs both counts and so fixes the size of the matrix, while the block itself is
 * found through `offsetOfData` and exists only if the configuration has its spectrum bit set.
 * Within the block, the samples begin at byte 64, although only the first eight bytes before them
 * are read, as start and step frequency. Those two values also describe the frequency axis when
 * the matrix is stored.
 */
import { defineRecord } from '../../define-record';
import { bits, f32, fromOffsetOfData, group, i16, matrix, optional } from '../../layout';
import { beamLabels, elementsFrom } from './dimensions';
import { ProfilerStatusRecord } from './profiler-status-record';

/**
 * The part of a record that `alongBins` reads. Describing it separately lets the helper be written
 * before the class, whose own field table refers to it.
 */
interface Spectrum {
  /**
   * Both counts come from the fixed word at 30, outside the optional block, so they are not marked
   * as optional.
   */
  readonly beamsAndBins: { readonly numberOfBeams: number; readonly numberOfBins: number };
  /**
   * Both frequencies lie inside the optional block, so they may be undefined when the
   * configuration has no spectrum bit.
   */
  readonly spectrumData: { readonly startFrequency?: number; readonly stepFrequency?: number };
}

/**
 * Passed to `matrix` as a function, since the number of rows is known only once a record is at
 * hand. `Pick` limits it to `beamsAndBins`, so the size of the matrix does not rest on the block
 * that contains it.
 */
const beams = (record: Pick<Spectrum, 'beamsAndBins'>) => record.beamsAndBins.numberOfBeams;
/**
 * Gives the length of each row. The count has 13 bits, so it can be at most 8191.
 */
const bins = (record: Pick<Spectrum, 'beamsAndBins'>) => record.beamsAndBins.numberOfBins;

/**
 * Describes the axes for storage: labels for the beams, and a frequency scale built from start,
 * step and number of bins. The zeros stand in for undefined frequencies when the block is absent,
 * so the call still receives numbers instead of computing NaN.
 */
const alongBins = ({ beamsAndBins, spectrumData }: Spectrum) => ({
  dimensions: ['beam', 'time', 'bin'],
  beamLabels: beamLabels(beamsAndBins.numberOfBeams),
  ...elementsFrom(
    spectrumData.startFrequency ?? 0,
    spectrumData.stepFrequency ?? 0,
    beamsAndBins.numberOfBins,
  ),
});

/** An amplitude spectrum for each beam. */
export class SpectrumDataV3 extends defineRecord(
  ProfilerStatusRecord,
  { className: 'SpectrumDataV3', validIds: [32], idLabels: { 32: 'Spectrum' } },
  {
    beamsAndBins: group(
      30,
      {
        numberOfBeams: bits(13, 3, { name: 'nBeams', description: 'Number of active beams.' }),
        numberOfBins: bits(0, 13, { name: 'nBins', description: 'Number of bins.' }),
      },
      { level: 'basic' },
    ),
    ...fromOffsetOfData({
      spectrumData: optional(
        (record: ProfilerStatusRecord) => record.configuration.hasSpectrumData,
        group(
          0,
          {
            startFrequency: f32(0, { unit: 'Hz', description: 'Start frequency value' }),
            stepFrequency: f32(4, { unit: 'Hz', description: 'Step frequency value' }),
            frequencyData: matrix(64, [beams, bins], i16(0, { times: 0.01, missing: -32768 }), {
              unit: 'dB',
              description: [
                'Frequency spectrum amplitude data. There is room for 16 floating points for a spectrum header before the frequency data.',
                'Each stored increment represents 0.01 dB.',
              ],
              storage: alongBins,
            }),
          },
          { level: 'basic' },
        ),
        { mustBeginInData: true },
      ),
    }),
  },
) {}
