/*
 * Judges a record by the status flags it carries, with one rule per class name.
 */
import type { RecordObject } from '../../records';
import type { TrackData } from './sample-fields';
import type { TalvaneRecords } from './talvane-records';

/**
 * One beam without a valid figure is enough to make the whole record invalid.
 */
const hasValidBeams = ({ status }: TrackData) =>
  status.beam1FomValid && status.beam2FomValid && status.beam3FomValid;

/**
 * The `never` parameter lets rules for different record types share one map. The compiler
 * therefore doesn't check that a key matches the type its rule reads.
 */
const rules = new Map<string, (record: never) => boolean>([
  ['ImuData', ({ status }: TalvaneRecords['ImuData']) => status.isValid],
  [
    'AltimeterData',
    ({ status }: TalvaneRecords['AltimeterData']) =>
      status.altimeterDistanceValid && status.altimeterQualityValid,
  ],
  ['BottomTrackData', hasValidBeams],
  ['WaterTrackData', hasValidBeams],
]);

/** Whether the record's own flags call its values valid; nothing for classes without such flags. */
export function dataValidityOf(record: RecordObject): boolean | undefined {
  return rules.get(record.className)?.(record as never);
}
