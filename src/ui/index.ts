export { installTheme } from './theme/install';
export { FONT_FAMILY, palette } from './theme/palette';

export { default as KButton } from './buttons/KButton.vue';
export { default as KIconMessage } from './buttons/KIconMessage.vue';
export { default as KMessageBanner } from './buttons/KMessageBanner.vue';
export { default as KTooltip } from './buttons/KTooltip.vue';
export type * from './buttons/types';

export { default as DateTimePicker } from './fields/DateTimePicker.vue';
export { default as FieldLayout } from './fields/FieldLayout.vue';
export { default as KDateTime } from './fields/KDateTime.vue';
export { default as KInput } from './fields/KInput.vue';
export { default as KNumberRange } from './fields/KNumberRange.vue';
export { default as KTimestampRange } from './fields/KTimestampRange.vue';
export { default as NumberInput } from './fields/NumberInput.vue';
export { typedWholeNumber } from './fields/typed-whole-number';
export type * from './fields/types';

export { default as KOptionsToggler } from './page/KOptionsToggler.vue';
export { default as KOverlay } from './page/KOverlay.vue';
export { default as KPage } from './page/KPage.vue';
export type { OverlayMessage } from './page/types';

export { default as KCardHeader } from './card/KCardHeader.vue';
export { default as KScriptPreview } from './card/KScriptPreview.vue';
export { default as KTabs } from './card/KTabs.vue';
export { default as KValue } from './card/KValue.vue';
export type * from './card/types';

export { default as KRailNavigation } from './rail/KRailNavigation.vue';
export { default as KRailNavigationTree } from './rail/KRailNavigationTree.vue';
export type * from './rail/types';

export { default as KIcon } from './icons/KIcon.vue';
export { iconNames } from './icons/icon-table';
export { kitIconNames } from './icons/kit-icons';
export { replaceBrowserFunctions } from './window/browser-functions';
export { default as KMacOsWindowControls } from './window/KMacOsWindowControls.vue';
export { default as KWindowControls } from './window/KWindowControls.vue';
