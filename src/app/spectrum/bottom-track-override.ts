import { createPerInstrumentStorage } from '../../core';
import { withinLimits, type ArgumentOf, type CommandOptions, type Instrument } from '../../device';

export type SpectrumBandwidth = 'Broadband' | 'Narrowband';

const missionNames = ['range', 'blankingDistance'] as const;

/** The settings that determine the bandwidth of the spectrum on firmware without a spectrum bandwidth setting. */
interface ListeningSettings {
  readonly bottomTrack: Partial<ArgumentOf<'setBottomTrack'>>;
  readonly bottomTrackHardware?: Partial<ArgumentOf<'setBottomTrackHardware'>>;
  /** The instrument replaces these by its own defaults when its mode changes. Undefined if the mode stays the same. */
  readonly mission?: Pick<Partial<ArgumentOf<'setMission'>>, (typeof missionNames)[number]>;
}

/** Bottom-track settings that are overridden for a spectrum. They are pending until they have been restored and saved. */
interface SettingsOverride {
  readonly before: ListeningSettings;
  readonly during: ListeningSettings;
}

const presets = {
  Narrowband: { mode: 'FAST_ACQ', hardware: { enable: true, bandwidth: 6.25 } },
  Broadband: { mode: 'AUTO', hardware: { enable: false, bandwidth: 25 } },
} as const;

function pick<Source extends object, Name extends keyof Source>(source: Source, ...names: Name[]) {
  return Object.fromEntries(names.map((name) => [name, source[name]])) as Pick<Source, Name>;
}

/** Makes sure that the settings that a spectrum overrides are known. */
export async function confirmListening(
  instrument: Instrument,
  hasHardware: boolean,
  options: CommandOptions,
): Promise<void> {
  await instrument.confirmSettings('bottomTrack', options);
  if (hasHardware) await instrument.confirmSettings('bottomTrackHardware', options);
  await instrument.confirmSettings('mission', options);
}

function currentSettings({ config }: Instrument, hasHardware: boolean): ListeningSettings {
  const { bottomTrack, bottomTrackHardware, mission } = config;
  if (!bottomTrack || !mission || (hasHardware && !bottomTrackHardware)) {
    throw new Error(
      'The current bottom-track settings could not be read. To protect your settings, the spectrum was not started.',
    );
  }
  return {
    bottomTrack: pick(
      bottomTrack,
      'mode',
      'includeWaterTrackVelocity',
      'powerLevel',
      'powerLevelMode',
      'dataStream',
    ),
    ...(hasHardware && { bottomTrackHardware: pick(bottomTrackHardware!, 'enable', 'bandwidth') }),
    mission: pick(mission, ...missionNames),
  };
}

/** Adds the settings that the user or another program has changed since then: they are not restored. */
function withLaterChanges(instrument: Instrument, { before, during }: SettingsOverride): SettingsOverride {
  const now = currentSettings(instrument, before.bottomTrackHardware !== undefined);
  const hasNewMission = missionNames.some(
    (name) => during.mission && during.mission[name] !== now.mission?.[name],
  );
  return {
    before: {
      ...before,
      bottomTrack: { ...now.bottomTrack, mode: before.bottomTrack.mode },
      mission: hasNewMission ? now.mission : before.mission,
    },
    during: { ...during, mission: undefined },
  };
}

/** @param pending the override of an earlier spectrum, which means that the current settings are not the original ones */
export function createOverride(
  instrument: Instrument,
  bandwidth: SpectrumBandwidth,
  hasHardware: boolean,
  pending?: SettingsOverride,
): SettingsOverride {
  const { mission, ...current } = currentSettings(instrument, hasHardware);
  const before: ListeningSettings =
    pending && !isOverridden(instrument, pending) ? withLaterChanges(instrument, pending).before : current;
  const { mode, hardware } = presets[bandwidth];
  const changesMode = mode !== before.bottomTrack.mode;
  return {
    before: { ...before, mission: before.mission ?? (changesMode ? mission : undefined) },
    during: {
      bottomTrack: { ...before.bottomTrack, mode },
      ...(before.bottomTrackHardware && { bottomTrackHardware: hardware }),
    },
  };
}

/** Whether the mode or the bandwidth was changed since then, perhaps from another computer. */
export function isOverridden({ config }: Instrument, { before, during }: SettingsOverride): boolean {
  const isOther = (value: unknown, ...ours: unknown[]) => value !== undefined && !ours.includes(value);
  const [own, overridden] = [before.bottomTrackHardware, during.bottomTrackHardware];
  return (
    isOther(config.bottomTrack?.mode, before.bottomTrack.mode, during.bottomTrack.mode) ||
    isOther(config.bottomTrackHardware?.enable, own?.enable, overridden?.enable) ||
    isOther(config.bottomTrackHardware?.bandwidth, own?.bandwidth, overridden?.bandwidth)
  );
}

/** Sends and saves the settings. */
async function setListening(
  instrument: Instrument,
  { bottomTrack, bottomTrackHardware, mission }: ListeningSettings,
  options: CommandOptions,
): Promise<void> {
  await instrument.sendSettings('bottomTrack', bottomTrack, options);
  if (bottomTrackHardware) await instrument.sendSettings('bottomTrackHardware', bottomTrackHardware, options);
  if (mission) {
    const { range, blankingDistance } = mission;
    const accepted = {
      range: range && withinLimits('mission', 'range', range),
      blankingDistance: blankingDistance && withinLimits('mission', 'blankingDistance', blankingDistance),
    };
    await instrument.sendSettings('mission', accepted, options);
  }
  await instrument.saveSettings({ config: true, ...(mission && { mission: true }) }, options);
}

/** The pending override of each instrument. An instrument without one uses its original settings. */
export const savedOverrides = createPerInstrumentStorage<SettingsOverride>('talvaneBorrowedBottomTrack');

/** Whether the instrument still has temporary settings. Its original ones can be the same as those for the spectrum. */
export function hasTemporarySettings(serialNumber: number): boolean {
  const { before, during } = savedOverrides.get(serialNumber) ?? {};
  const [own, temporary] = [before?.bottomTrackHardware, during?.bottomTrackHardware];
  return (
    before?.bottomTrack.mode !== during?.bottomTrack.mode ||
    own?.enable !== temporary?.enable ||
    own?.bandwidth !== temporary?.bandwidth
  );
}

/** Sends and saves the temporary settings. */
export async function applyOverride(
  instrument: Instrument,
  override: SettingsOverride,
  options: CommandOptions,
): Promise<void> {
  const { id } = instrument;
  const { before, during } = override;
  savedOverrides.set(id.serialNumber, override); // before the first command, since the connection can be lost during any of them
  await setListening(instrument, during, options);
  if (!before.mission) return;
  await instrument.confirmSettings('mission', options);
  const { mission } = currentSettings(instrument, during.bottomTrackHardware !== undefined);
  savedOverrides.set(id.serialNumber, { before, during: { ...during, mission } }); // shows later changes
}

/** Restores what the spectrum has changed, and nothing that was changed by the user or another program since then. */
export async function restoreSettings(
  instrument: Instrument,
  override: SettingsOverride,
  options: CommandOptions,
): Promise<void> {
  const { serialNumber } = instrument.id;
  const changed = withLaterChanges(instrument, override);
  savedOverrides.set(serialNumber, changed); // before the first command, which can replace the mission's settings again
  await setListening(instrument, changed.before, options);
  savedOverrides.set(serialNumber);
}
