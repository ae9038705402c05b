import {
  namesOf,
  saveCategoryOf,
  type SaveCategory,
  type SettingsGroupKey,
  type SettingsToSend,
} from '../../device';

/** The tabs in the order in which they are validated and sent. */
export const setupTabs = ['mission', 'configuration', 'communication'] as const;
export type SetupTab = (typeof setupTabs)[number];

interface SectionDefinition {
  /** Always read, but only shown and sent in advanced mode. */
  readonly isAdvanced?: boolean;
}

/** Settings groups of the setup. The compass calibration writes the other one. */
export type SettingsKey = Exclude<SettingsGroupKey, 'magnetometerCalibration'>;
export type ConfigurationKey = Exclude<SettingsKey, 'mission' | 'ethernet'>;
/** A group, or the clock, which has a command of its own. */
export type SetupCommandKey = SettingsKey | 'clock';

/** The configuration's sections, in the order in which they are sent. */
const configurationCommands = {
  imu: {},
  altimeter: {},
  bottomTrack: {},
  bottomTrackHardware: {},
  waterTrack: {},
  magnetometer: {},
  ahrs: {},
  nav: {},
  instrument: {},
  gnss: {},
  usbl: { isAdvanced: true },
  currentProfile: {},
  adcp: {},
  fastPressure: {},
  trigger: {},
} as const satisfies Record<ConfigurationKey, SectionDefinition>;

export const configurationSections = Object.keys(configurationCommands) as ConfigurationKey[];

export const settingsKeys: readonly SettingsKey[] = ['mission', ...configurationSections, 'ethernet'];

export const sectionOf = (key: SettingsKey): SectionDefinition =>
  key === 'mission' || key === 'ethernet' ? {} : configurationCommands[key];

/** A command and one of its parameters, such as "gnss.leverArmX". */
export type ParameterPath = {
  [Key in SettingsKey]: `${Key}.${keyof SettingsToSend<Key> & string}`;
}[SettingsKey];

export interface SetupCommandRoute {
  readonly tab: SetupTab;
  /** Undefined if nothing has to be saved. */
  readonly saveCategory?: SaveCategory;
}

const routeOf = (key: SettingsKey, tab: SetupTab): SetupCommandRoute => ({
  tab,
  saveCategory: saveCategoryOf(namesOf(key).config),
});

export const setupCommandRoutes: Readonly<Record<SetupCommandKey, SetupCommandRoute>> = {
  mission: routeOf('mission', 'mission'),
  clock: { tab: 'mission' },
  ...(Object.fromEntries(configurationSections.map((key) => [key, routeOf(key, 'configuration')])) as Record<
    ConfigurationKey,
    SetupCommandRoute
  >),
  ethernet: routeOf('ethernet', 'communication'),
};
