import { createPerInstrumentStorage } from '../../core';
import type { ArgumentOf, CommandOptions, Instrument } from '../../device';

export type SpectrumBandwidth = 'Broadband' | 'Narrowband';

/** The settings that determine the bandwidth of the spectrum on firmware without a spectrum bandwidth setting. */
interface ListeningSettings {
  readonly bottomTrack: Partial<ArgumentOf<'setBottomTrack'>>;
  readonly bottomTrackHardware?: Partial<ArgumentOf<'setBottomTrackHardware'>>;
  /** The instrument changes these by itself when it leaves the crawler mode. */
  readonly mission?: Partial<ArgumentOf<'setMission'>>;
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
    ...(bottomTrack.mode === 'CRAWLER' && { mission: pick(mission, 'range', 'blankingDistance') }),
  };
}

/** @param pending the override of an earlier spectrum, which means that the current settings are not the original ones */
export function createOverride(
  instrument: Instrument,
  bandwidth: SpectrumBandwidth,
  hasHardware: boolean,
  pending?: SettingsOverride,
): SettingsOverride {
  const before = pending?.before ?? currentSettings(instrument, hasHardware);
  const { mode, hardware } = presets[bandwidth];
  return {
    before,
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
export async function setListening(
  instrument: Instrument,
  { bottomTrack, bottomTrackHardware, mission }: ListeningSettings,
  options: CommandOptions,
): Promise<void> {
  await instrument.sendSettings('bottomTrack', bottomTrack, options);
  if (bottomTrackHardware) await instrument.sendSettings('bottomTrackHardware', bottomTrackHardware, options);
  if (mission) await instrument.sendSettings('mission', mission, options);
  await instrument.saveSettings({ config: true, ...(mission && { mission: true }) }, options);
}

/** The pending override of each instrument. An instrument without one uses its original settings. */
export const savedOverrides = createPerInstrumentStorage<SettingsOverride>('talvaneBorrowedBottomTrack');
