import { LogMap, reportFailure } from '../../core';
import type { DeviceState, InstrumentConfig } from '../types';
import { arrivesOnCommandPort } from './data-streams';

const CHECK_CABLE = 'Check the cable and the power. If no data comes then, disconnect and connect again.';
const DATA_PORT_ALONE =
  'The instrument may not measure, or sends nothing to its data port. Otherwise check the cable and the power.';

/** Why an instrument that answers sends nothing, as far as its settings tell. */
function adviceFor(config: InstrumentConfig): string {
  const streams = Object.values(config).flatMap((group) => ('dataStream' in group ? [group.dataStream] : []));
  const { triggerSrc = 'INTERNAL' } = config.trig ?? {};
  if (streams.length > 0 && !streams.some(arrivesOnCommandPort)) {
    return 'The instrument measures, but all its data streams are off or go to the data port. Stop it to switch them on in the configuration setup.';
  }
  if (triggerSrc !== 'INTERNAL') return 'The instrument measures, and waits for triggers.';
  return 'The instrument measures, but its data streams may be off, or it waits for triggers.';
}

export function reportNoData(
  silence: NonNullable<DeviceState['silence']>,
  config: InstrumentConfig | undefined,
  isDataPort: boolean,
): void {
  const advice = isDataPort ? DATA_PORT_ALONE : CHECK_CABLE;
  void reportFailure('No data arrives from the instrument', {
    code: LogMap.UNEXPECTED_DISCONNECT,
    topic: 'silence',
    advice: silence === 'ofData' ? adviceFor(config ?? {}) : advice,
  });
}
