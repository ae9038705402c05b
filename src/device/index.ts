export type * from './types';
export { startDeviceSide } from './start-device-side';
export { createDataFilePlayer } from './data-file-player';

export { useConnectionStore } from './connection/connection-store';
export { hostNameFromSerial } from './connection/host-names';
export { forgetConnectionSettings } from './connection/persistent-connection-store';
export {
  findInterruptedRecordings,
  keptRecordings,
  openRecordingJournal,
  replaceRecording,
  type InterruptedRecording,
} from './link/journal/recording-journal';
export { isOnlyCopy } from './link/journal/restore-names';
export { trackUnfinishedFile, takeUnfinishedFiles } from './link/journal/unfinished-files';
export { createRecordingWriter, type RecordingWriter } from './link/recording-writer';
export { FOREIGN_DEVICE_TEXT } from './errors';
export { createNetworkConnector } from './link/network/network-connector';
export { createSerialConnector } from './link/serial/serial-connector';
export { scriptLines } from './link/script-lines';
export { ReadableText } from './text/readable-text';

export { useInstrumentStore, type InstrumentStore } from './instrument/instrument-store';
export { arrivesOnCommandPort } from './instrument/data-streams';
export { AhrsMode } from './instrument/instrument-view';
export {
  fieldCalibrationNotes,
  markCalibrationDecided,
  markCalibrationUndecided,
  type FieldCalibrationNote,
} from './instrument/field-calibration-settings';
export { createInstrumentCommands, type InstrumentCommands } from './instrument/instrument-commands';
export type { Instrument } from './instrument/instrument';
export { breaksOffWork, leavesUnsavedSettings } from './instrument/written-lines';
export { withinRebootTime } from './instrument/reboot-limit';
export type { ArgumentOf, InstrumentConfig } from './instrument/settings-types';
export { saveCategoryOf, type SaveCategory } from './instrument/save-categories';
export * from './instrument/setting-facts';
export { namesOf, type SettingsGroupKey, type SettingsToSend } from './instrument/settings-groups';
export * from './instrument/firmware';

export type { FirmwareImage } from './firmware/image';
export { versionsOf, type FirmwareVerifyResult } from './firmware/exchanges';
export {
  createFirmwareUpgrade,
  type FirmwareFileType,
  type FirmwareUpgrade,
} from './firmware/firmware-upgrade';
export { readBackTestData, uploadTestData } from './transfers/communication-test';
export { downloadRecorderFile } from './transfers/download-recorder-file';
export {
  freshStatus,
  type DownloadStatus,
  type RecorderFileEntry,
  type RecordingSource,
} from './transfers/recorder-file';
export { readInstrumentLog, type InstrumentLogKind } from './transfers/instrument-logs';

export type { DataStoreManager, RawSubscription, RecordCount, RecordCounts } from './live/data-store-manager';
export { recordKinds, type RecordClassName } from './live/record-kinds';
export type { LiveData } from './live/live-data';
export type { PlainRecord, RecordColumns } from './live/record-ring-buffer';
export { createChecksumReports } from './live/checksum-reports';
export { memoryString, processMetrics } from './live/process-metrics';

export { NMEA_CHECKSUM_ERROR, parseNmeaSentence } from './nmea/parse-nmea-sentence';
export * from './nmea/sentences';
