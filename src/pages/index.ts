export { offerInterruptedRecordings } from './shell/interrupted-recordings';
export { showUnfinishedFiles } from './shell/leftover-files';
export { installUiModulesI18n } from './kit-messages';
export { showReleaseLog } from './software/release-log/show-release-log';
export { router } from './router';
