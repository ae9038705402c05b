/*
 * Turns the columns of current profile records into the samples that the dashboard draws, one for
 * each record with a correct checksum and in the order of the records. The sampler remembers the
 * `range` array of the latest cells, so a caller has to create it once and use it for all batches.
 * With a new sampler, profiles with the same cells would no longer share their array.
 */
import type { CurrentProfileSample } from '../../../charts';
import type { PlainRecord, RecordColumns } from '../../../device';
import { createSharedAxis } from '../shared-axis';

export type ProfileClass = 'CurrentProfileData' | 'AdcpData';
type Beams = PlainRecord<ProfileClass>['velocityData'];

/** Creates the dashboard's samples without damaged profiles. Profiles with the same cells share one `range` array. */
export function createProfileSampler() {
  // Gives the distance of each cell: with a blanking distance of 0.5, a cell size of 1 and 3
  // cells, the range is 0.5, 1.5, 2.5.
  const rangeOf = createSharedAxis((count, blankingDistance, cellSize) =>
    Float64Array.from({ length: count }, (_, cell) => blankingDistance + cell * cellSize),
  );

  function sampleAt(columns: RecordColumns<ProfileClass>, index: number): CurrentProfileSample {
    const count = columns.numberOfCells[index];
    // Zeros stand in for a missing quantity, with one value for each cell of `range`. The same
    // array serves all three beams, so nobody may write to it.
    const none = new Float32Array(count);
    const beamsOf = (data?: readonly Beams[]) => data?.[index] ?? [none, none, none];
    const [velocityBeam1, velocityBeam2, velocityBeam3] = beamsOf(columns.velocityData);
    // An ADCP record has neither amplitudes nor correlations.
    const { amplitudeData, correlationData } = columns as Partial<RecordColumns<'CurrentProfileData'>>;
    const [amplitudeBeam1, amplitudeBeam2, amplitudeBeam3] = beamsOf(amplitudeData);
    const [correlationBeam1, correlationBeam2, correlationBeam3] = beamsOf(correlationData);
    return {
      ts: columns.dateTime[index].getTime(),
      range: rangeOf(count, columns.blankingDistance[index], columns.cellSize[index]),
      cellSize: columns.cellSize[index],
      amplitudeBeam1,
      amplitudeBeam2,
      amplitudeBeam3,
      correlationBeam1,
      correlationBeam2,
      correlationBeam3,
      velocityBeam1,
      velocityBeam2,
      velocityBeam3,
      coordinateSystem: columns.configuration[index].coordinateSystem,
    };
  }

  // A damaged record is skipped before its numbers are used. Wrong cell numbers would otherwise
  // replace the shared axis, and the next good profile would get a new one.
  return (columns: RecordColumns<ProfileClass>): CurrentProfileSample[] =>
    columns.checkSumOk.flatMap((isOk, index) => (isOk ? [sampleAt(columns, index)] : []));
}
