/*
 * Reports that no data arrives and picks the advice: for a silence `ofData` from the instrument's
 * settings, for any other from the kind of port alone.
 */
import { LogMap, reportFailure } from '../../core';
import type { DeviceState } from '../types';
import { arrivesOnCommandPort } from './data-streams';
import type { InstrumentConfig } from './settings-types';

const CHECK_CABLE =
  'Check the cable and the power supply. If there is still no data, disconnect and connect again.';
const DATA_PORT_ALONE =
  'Check that the instrument is measuring and sends data to its data port. If it does, check the cable and the power supply.';

/** Returns the reason, according to its settings, why a responding instrument sends no data. */
function adviceFor(config: InstrumentConfig): string {
  const streams = Object.values(config).flatMap((group) => ('dataStream' in group ? [group.dataStream] : []));
  // Trigger settings that were not read count as INTERNAL, so only a known other source gives the
  // definite answer about triggers.
  const { triggerSrc = 'INTERNAL' } = config.trig ?? {};
  // `some` is false for an empty list too, so without the length check unknown streams would be
  // reported as off.
  if (streams.length > 0 && !streams.some(arrivesOnCommandPort)) {
    return 'The instrument is measuring, but all its data streams are off or go only to the data port. Stop it, then turn them on under Setup, Configuration.';
  }
  if (triggerSrc !== 'INTERNAL') return 'The instrument is measuring and waiting for triggers.';
  return 'The instrument is measuring, but its data streams may be off, or it may be waiting for triggers.';
}

export function reportNoData(
  silence: NonNullable<DeviceState['silence']>,
  config: InstrumentConfig | undefined,
  isDataPort: boolean,
): void {
  const advice = isDataPort ? DATA_PORT_ALONE : CHECK_CABLE;
  void reportFailure('No data is arriving from the instrument', {
    code: LogMap.UNEXPECTED_DISCONNECT,
    topic: 'silence',
    advice: silence === 'ofData' ? adviceFor(config ?? {}) : advice,
  });
}
