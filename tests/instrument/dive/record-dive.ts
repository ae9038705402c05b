import { RecordStreams, type RecordStreamsOptions } from './record-streams';
import type { Settings } from '../settings';

interface DiveRecording extends Pick<RecordStreamsOptions, 'turn' | 'hardIron'> {
  settings: Settings;
  serialNumber: number;
  /** Milliseconds since 1970. */
  start: number;
  seconds: number;
}

/** The records of a dive, without waiting for it. */
export function recordDive(
  { settings, serialNumber, start, seconds, turn, hardIron }: DiveRecording,
  deliver: (record: Uint8Array) => void,
): void {
  const origin = {
    latitude: settings.number('MISSION', 'LAT'),
    longitude: settings.number('MISSION', 'LONG'),
  };
  new RecordStreams({
    settings,
    serialNumber,
    mode: 'standard',
    startTime: () => start,
    turn,
    hardIron,
    origin: () => origin,
    bottomAlwaysFound: () => false,
    deliver,
  }).advance(seconds);
}
