export {
  concatByteList,
  errorOfKind,
  errorText,
  isCancelled,
  isCriticalSystemError,
  isErrorOfKind,
  isNotConnected,
  isPrintableByte,
  isRefused,
  isTimeout,
  sleep,
  withTimeout,
} from '../basics';

export { appPackageInfo } from './package-info';
export { appSettings } from './app-settings';
export { openExternalLink } from './external-link';
export { maskSecrets } from './secrets/mask-secrets';
export { SECRET_MASK } from './secrets/secret-mask';
export { SecretMasker } from './secrets/secret-masker';

export { provideLogContext } from './log/log-context';
export * from './log/log-map';
export { appUUID, genericError, genericInsight, genericLog, logger, reportFailure } from './log/log';
export type * from './log/types';
export { setTelemetryInstrumentId } from './telemetry/telemetry';

export { explainFileError } from './files/explain-file-error';
export { openFile, type OpenedFile } from './files/open-file';
export * from './files/pick-files';
export { reportSavedFile } from './files/report-saved-file';
export * from './files/write-file';

export * from './helpers/bytes';
export * from './helpers/clock';
export * from './helpers/dates';
export * from './helpers/format';
export * from './helpers/per-instrument-storage';
export * from './helpers/number-text';
export * from './helpers/records';
export * from './helpers/time-zone';
export * from './helpers/versions';

export { startAppLogger } from './start-up/app-logger';
export { reportComponentErrors } from './start-up/component-errors';
export { i18n } from './start-up/i18n';
export { installSafeHtml } from './start-up/safe-html';
