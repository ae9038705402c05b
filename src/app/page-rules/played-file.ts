import type { RecordClassName } from '../../device';
import { disabled, enabled, type PageContext, type PageDisabledStatus } from './own-rules';

/** What the views of a measurement show. */
const shownRecords = {
  ahrs: 'AhrsDataV2',
  imu: 'ImuData',
  magnetometer: 'MagnetometerData',
  fastPressure: 'FastPressureData',
  altimeter: 'AltimeterData',
  bottomTrack: 'BottomTrackData',
  waterTrack: 'WaterTrackData',
  currentProfile: 'CurrentProfileData',
  adcp: 'AdcpData',
  ins: 'InsDataV2',
  charts: 'all',
  tables: 'all',
} satisfies Record<string, RecordClassName | 'all'>;

export const isView = (pageId: string): pageId is keyof typeof shownRecords =>
  Object.hasOwn(shownRecords, pageId);

/** What a file lacks comes from no setting of an instrument, and from no start. */
export function statusOfPlayedFile(
  view: keyof typeof shownRecords,
  { instrument, isStreaming, hasRecords }: PageContext,
): PageDisabledStatus {
  const shown = shownRecords[view];
  if (shown === 'all' ? instrument.isShowingData : hasRecords(shown)) {
    return { ...enabled(), isTabDisabled: false };
  }
  if (isStreaming) return disabled('No such data have come so far.');
  return disabled(
    `The file holds ${instrument.isShowingData ? 'no such data' : 'nothing that can be shown'}.`,
  );
}
