export { default as SetupCard } from './SetupCard.vue';
export { default as NumberField } from './NumberField.vue';
export { default as SelectField } from './SelectField.vue';
export { default as DataStreamField } from './DataStreamField.vue';
export { default as SwitchField } from './SwitchField.vue';
export { default as SwitchBox } from './SwitchBox.vue';
export { default as SettingRow } from './SettingRow.vue';
export { default as ConflictIcon } from './ConflictIcon.vue';
