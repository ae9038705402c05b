export * from './app-store/app-store';
export type { RightDrawerStatus } from './app-store/layout';
export * from './app-store/page-defaults';
export { provideDarkLook } from './app-store/theme';

export * from './calibration/calibration-store';
export { useFieldCalibrationStore } from './calibration/field/field-calibration-store';
export {
  calibrationLevelOptions,
  calibrationModeOptions,
  initialValueSources,
} from './calibration/calibration-settings';

export { reportCommandFailure } from './command-failure';

export * from './command-line/command-line-store';
export * from './command-line/classification';
export type { CommandLineEntry } from './command-line/history';

export { useGnssLink } from './gnss/gnss-link';
export { useGnssStore } from './gnss/gnss-store';

export { useFirmwareUpgradeStore } from './maintenance/firmware-upgrade-store';
export { useInstrumentResetStore } from './maintenance/instrument-reset-store';
export { useRecorderStore } from './maintenance/recorder-store';
export type { ListedFile } from './maintenance/recorder-files';
export { useUpgradeAdviceStore } from './maintenance/upgrade-advice-store';

export * from './page-rules/page-dependency-store';
export type { PageDisabledStatus } from './page-rules/complex-rules';

export { forgetSavedSettings } from './persistence';
export { loadReleaseLogText, versionCheck } from './version-check';

export { describeInstrument } from './support/settings-document';
export { useSupportFileStore } from './support/support-file-store';

export * from './setup/bottom-track';
export * from './setup/bounded-number';
export * from './setup/declination';
export * from './setup/range-frequency';
export * from './setup/setup-store';
export { settingsKeys, type SettingsKey, type SetupCommandKey, type SetupTab } from './setup/setup-commands';
export { followComputerClock } from './setup/follow-computer-clock';
export { followSettingRules } from './setup/follow-setting-rules';
export {
  settingAt,
  type NumberSettingPath,
  type SettingPath,
  type SwitchSettingPath,
} from './setup/setting-at';
export { settingsTables } from './setup/settings-tables';
export type { Setting } from './setup/settings';
export { UNKNOWN_COORDINATE } from './setup/forms/mission-settings';
export { createConfigurationSetup } from './setup/sync/configuration-setup';
export { followInstrument } from './setup/sync/follow-instrument';
export * from './setup/sync/synchronizer';

export { createDebugConverter, type DebugConversionNotice } from './conversion/debug-converter';
export { useDataConfigStore } from './conversion/data-config-store';
export { removePrivateCopies } from './conversion/remove-private-copies';
export { useFileConversionStore } from './conversion/file-conversion-store';
export { thresholdBoxFields, useSpectrumStore } from './spectrum/spectrum-store';
export type { SpectrumBandwidth } from './spectrum/bottom-track-override';

export * from './work/interrupted-work';
export * from './work/running-work';
