export { appPackageInfo } from './package-info';
export { appSettings } from './app-settings';
export { openExternalLink } from './external-link';
export * from './instrument-facts';
export { maskSecrets, SecretMasker } from './secrets';

export * from './log/log-map';
export { appUUID, genericError, genericInsight, genericLog, logger } from './log/log';
export type * from './log/types';
export { setTelemetryInstrumentId } from './telemetry/telemetry';

export * from './helpers/bytes';
export * from './helpers/dates';
export * from './helpers/errors';
export * from './helpers/format';
export * from './helpers/records';
export * from './helpers/time';
export * from './helpers/versions';

export * from './stores/app/app-store';
export type { RightDrawerStatus } from './stores/app/layout';
export { provideDarkLook, type Theme } from './stores/app/theme';
export * from './stores/command-line-store';
export * from './stores/gnss-sentences';
export * from './stores/gnss-store';
export * from './stores/page-defaults';
export * from './stores/page-dependency/page-dependency-store';
export type { PageDisabledStatus } from './stores/page-dependency/own-rules';
export type { OverlayMessage } from './stores/page-dependency/rules';
export { forgetSavedSettings } from './stores/persistence';

export * from './command-line/classification';
export type { CommandLineEntry, CommandLineEntryType } from './command-line/history';

export { startAppLogger } from './start-up/app-logger';
export { reportComponentErrors } from './start-up/component-errors';
export { i18n } from './start-up/i18n';
export { installSafeHtml } from './start-up/safe-html';
export { loadReleaseLogText, versionCheck } from './start-up/version-check';
