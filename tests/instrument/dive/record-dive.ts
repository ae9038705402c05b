/*
 * Runs a simulated dive in one synchronous call: a single advance to the full length makes
 * RecordStreams hand over each record due since second 0, in time order, before recordDive
 * returns.
 */
import { RecordStreams, type RecordStreamsOptions } from './record-streams';
import type { Settings } from '../settings';

interface DiveRecording extends Pick<RecordStreamsOptions, 'turn' | 'hardIron'> {
  settings: Settings;
  serialNumber: number;
  /** Milliseconds since 1970. */
  start: number;
  seconds: number;
}

/** Creates the records of a dive immediately, without waiting for the time to pass. */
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
    // With false, bottom track and altimeter get their reach from MISSION RANGE instead of
    // Infinity.
    bottomAlwaysFound: () => false,
    deliver,
  }).advance(seconds);
}
