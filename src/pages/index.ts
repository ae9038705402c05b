export { offerInterruptedRecordings } from './shell/interrupted-recordings';
export { installUiModulesI18n } from './shell/kit-messages';
export { showReleaseLog } from './shell/release-log/show-release-log';
export { router } from './router';
