import { joinBytes } from './bytes';
import type { Turn } from './dive/dive';
import { recordDive } from './dive/record-dive';
import { Instrument } from './instrument';
import { buildText, type Vector } from './records';

export interface TurnRecording {
  turn?: Turn;
  hardIron?: Vector;
  seconds?: number;
  serialNumber?: number;
  start?: Date;
  /** Settings that were saved before, such as `{ MAGCAL: { HX: 0.1 } }`. */
  settings?: Record<string, Record<string, number>>;
}

/**
 * Creates a data file for a compass calibration: a vehicle with known hard iron is being turned. The file is
 * the same each time.
 */
export function recordTurn(options: TurnRecording = {}): Uint8Array {
  const { turn = 'all', seconds = 180, serialNumber = 300000, hardIron } = options;
  const { start = new Date('2024-06-12T09:30:00Z') } = options;
  const { talvane } = new Instrument({ manualTime: start, serialNumber });
  for (const [keyword, values] of Object.entries(options.settings ?? {})) {
    talvane.settings.preset(keyword, values);
  }
  const records = [buildText(talvane.configurationText())];
  recordDive(
    { settings: talvane.settings, serialNumber, start: start.getTime(), seconds, turn, hardIron },
    (record) => records.push(record),
  );
  return joinBytes(records);
}
