import {
  configNameOf,
  saveCategoryOf,
  type CommandOptions,
  type Instrument,
  type SaveCategory,
  type SettingsGroupKey,
} from '../../device';

/** The tabs in the order in which they are validated and sent. */
export const setupTabs = ['mission', 'configuration', 'communication'] as const;
export type SetupTab = (typeof setupTabs)[number];

interface SectionDefinition {
  /** Always read, but only shown and sent in advanced mode. */
  readonly isAdvanced?: boolean;
}

/** Groups with a tab of their own, and one that the compass calibration writes. */
type OtherGroup = 'mission' | 'ethernet' | 'magnetometerCalibration';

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
} as const satisfies Record<Exclude<SettingsGroupKey, OtherGroup>, SectionDefinition>;

export type ConfigurationKey = keyof typeof configurationCommands;
export const configurationSections = Object.keys(configurationCommands) as ConfigurationKey[];

/** Commands whose settings are in the tables. */
export type SettingsKey = ConfigurationKey | 'mission' | 'ethernet';
export const settingsKeys: readonly SettingsKey[] = ['mission', ...configurationSections, 'ethernet'];
export type SetupCommandKey = SettingsKey | 'clock';

export const sectionOf = (key: SettingsKey): SectionDefinition =>
  key === 'mission' || key === 'ethernet' ? {} : configurationCommands[key];

type SettingsOf<Key extends SettingsKey> = NonNullable<Parameters<Instrument[`set${Capitalize<Key>}`]>[0]>;

/** A command and one of its parameters, such as "gnss.leverArmX". */
export type ParameterPath = {
  [Key in SettingsKey]: `${Key}.${keyof SettingsOf<Key> & string}`;
}[SettingsKey];

/** Returns the instrument's operation that reads the command's settings. */
export function readingOf(instrument: Instrument, key: SettingsKey) {
  const name = `get${key[0].toUpperCase()}${key.slice(1)}` as `get${Capitalize<SettingsKey>}`;
  return instrument[name] as (options: CommandOptions) => Promise<unknown>;
}

export interface SetupCommandRoute {
  readonly tab: SetupTab;
  /** Undefined if nothing has to be saved. */
  readonly saveCategory?: SaveCategory;
}

const routeOf = (key: SettingsKey, tab: SetupTab): SetupCommandRoute => ({
  tab,
  saveCategory: saveCategoryOf(configNameOf(key)),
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
