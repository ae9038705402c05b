export * from './app-store/app-store';
export type { RightDrawerStatus } from './app-store/layout';
export * from './app-store/page-defaults';
export { provideDarkLook, type Theme } from './app-store/theme';

export * from './command-line/command-line-store';
export * from './command-line/classification';
export type { CommandLineEntry, CommandLineEntryType } from './command-line/history';

export { useGnssLink } from './gnss/gnss-link';
export { useGnssStore } from './gnss/gnss-store';

export * from './page-rules/page-dependency-store';
export type { PageDisabledStatus } from './page-rules/own-rules';

export { forgetSavedSettings } from './persistence';
export { loadReleaseLogText, versionCheck } from './version-check';
