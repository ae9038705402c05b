import type { InstrumentCommand } from '../../protocol';
import type { CommandOptions, InstrumentConfig } from '../types';
import { getFirmwareSupport } from './firmware';
import { InstrumentSession } from './instrument-session';
import type { ArgumentOf, CommandName, ReplyOf, SettingsGroupName, SettingsQuery } from './settings-types';

type Options = CommandOptions;

/** Settings are at hand in an instrument: who waits longer for them waits for nothing. */
const ANSWER_TIMEOUT_MS = 10_000;

/** "getFieldCal" and "setFieldCal" are kept as "fieldCal". */
export function settingsKey(commandName: string): SettingsGroupName {
  return (commandName[3].toLowerCase() + commandName.slice(4)) as SettingsGroupName;
}

function without<Settings extends object>(settings: Settings, names: readonly (string | false)[]): Settings {
  return Object.fromEntries(Object.entries(settings).filter(([name]) => !names.includes(name))) as Settings;
}

/** "YYYY-MM-DD HH:mm:ss", in UTC. */
export function formatClockText(date: Date): string {
  return date.toISOString().slice(0, 19).replace('T', ' ');
}

/**
 * Reads and writes the instrument's settings, one pair of operations per group, and keeps `config` in
 * step with what was really read and written.
 */
export class SettingsOperations extends InstrumentSession {
  readonly getMission = (options?: Options) => this.#read('getMission', options);
  readonly setMission = (settings: ArgumentOf<'setMission'>, options?: Options) =>
    this.#write('setMission', settings, options);

  readonly getGnss = (options?: Options) => this.#read('getGnss', options);
  readonly setGnss = (settings: ArgumentOf<'setGnss'>, options?: Options) =>
    this.#write('setGnss', settings, options);

  readonly getEthernet = (options?: Options) => this.#read('getEthernet', options);
  readonly setEthernet = (settings: ArgumentOf<'setEthernet'>, options?: Options) =>
    this.#write('setEthernet', settings, options);

  readonly getFastPressure = (options?: Options) => this.#read('getFastPressure', options);
  readonly setFastPressure = (settings: ArgumentOf<'setFastPressure'>, options?: Options) =>
    this.#write('setFastPressure', settings, options);

  readonly getAhrs = (options?: Options) => this.#read('getAhrs', options);
  readonly setAhrs = (settings: ArgumentOf<'setAhrs'>, options?: Options) =>
    this.#write('setAhrs', settings, options);

  readonly getImu = (options?: Options) => this.#read('getImu', options);
  readonly setImu = (settings: ArgumentOf<'setImu'>, options?: Options) =>
    this.#write('setImu', settings, options);

  readonly getAltimeter = (options?: Options) => this.#read('getAltimeter', options);
  readonly setAltimeter = (settings: ArgumentOf<'setAltimeter'>, options?: Options) =>
    this.#write('setAltimeter', settings, options);

  readonly getBottomTrackHardware = (options?: Options) => this.#read('getBottomTrackHardware', options);
  readonly setBottomTrackHardware = (settings: ArgumentOf<'setBottomTrackHardware'>, options?: Options) =>
    this.#write('setBottomTrackHardware', settings, options);

  readonly getWaterTrack = (options?: Options) => this.#read('getWaterTrack', options);
  readonly setWaterTrack = (settings: ArgumentOf<'setWaterTrack'>, options?: Options) =>
    this.#write('setWaterTrack', settings, options);

  readonly getMagnetometer = (options?: Options) => this.#read('getMagnetometer', options);
  readonly setMagnetometer = (settings: ArgumentOf<'setMagnetometer'>, options?: Options) =>
    this.#write('setMagnetometer', settings, options);

  readonly getMagnetometerCalibration = (options?: Options) =>
    this.#read('getMagnetometerCalibration', options);
  readonly setMagnetometerCalibration = (
    settings: ArgumentOf<'setMagnetometerCalibration'>,
    options?: Options,
  ) => this.#write('setMagnetometerCalibration', settings, options);

  readonly getNav = (options?: Options) => this.#read('getNav', options);
  readonly setNav = (settings: ArgumentOf<'setNav'>, options?: Options) =>
    this.#write('setNav', settings, options);

  readonly getInstrument = (options?: Options) => this.#read('getInstrument', options);
  readonly setInstrument = (settings: ArgumentOf<'setInstrument'>, options?: Options) =>
    this.#write('setInstrument', settings, options);

  readonly getAdcp = (options?: Options) => this.#read('getAdcp', options);
  readonly setAdcp = (settings: ArgumentOf<'setAdcp'>, options?: Options) =>
    this.#write('setAdcp', settings, options);

  readonly getTrigger = (options?: Options) => this.#read('getTrig', options);
  readonly setTrigger = (settings: ArgumentOf<'setTrig'>, options?: Options) =>
    this.#write('setTrig', settings, options);

  readonly getFieldCal = (options?: Options) => this.#read('getFieldCal', options);
  /** The mode alone is sent: it is the command's one parameter. */
  readonly setFieldCal = (settings: { mode: ArgumentOf<'setFieldCal'> }, options?: Options) =>
    this.#write('setFieldCal', settings.mode, options, settings);

  readonly getSpectrum = (options?: Options) => this.#read('getSpectrum', options);
  readonly setSpectrum = (bandwidth: ArgumentOf<'setSpectrum'>, options?: Options) =>
    this.#write('setSpectrum', bandwidth, options, { bandwidth });

  readonly getBottomTrack = (options?: Options) => this.#read('getBottomTrack', options);
  /** Leaves out what the firmware does not know. */
  readonly setBottomTrack = (settings: ArgumentOf<'setBottomTrack'>, options?: Options) => {
    const supports = getFirmwareSupport(this.fwVersion);
    const known = without(settings, [
      settings.mode === 'NORMAL' && !supports.supportsBottomTrackNormalMode && 'mode',
      !supports.supportsBottomTrackBandwidth && 'bandwidth',
      !supports.supportsBottomTrackVelocitySettings && 'maxVelocity',
      !supports.supportsBottomTrackVelocitySettings && 'waterTrackFomThreshold',
    ]);
    return this.#write('setBottomTrack', known, options);
  };

  readonly getCurrentProfile = (options?: Options) => this.#read('getCurrentProfile', options);
  /** Leaves out what the firmware does not know. */
  readonly setCurrentProfile = (settings: ArgumentOf<'setCurrentProfile'>, options?: Options) => {
    const { supportsCurrentProfilePowerLevel } = getFirmwareSupport(this.fwVersion);
    const known = without(settings, [!supportsCurrentProfilePowerLevel && 'powerLevel']);
    return this.#write('setCurrentProfile', known, options);
  };

  readonly getUsbl = async (options?: Options) => {
    this.#requireUsbl();
    return this.#read('getUsbl', options);
  };
  readonly setUsbl = async (settings: ArgumentOf<'setUsbl'>, options?: Options) => {
    this.#requireUsbl();
    return this.#write('setUsbl', settings, options);
  };

  /** Without a date the instrument's clock is cleared. */
  async setClock(date?: Date, options?: Options) {
    const time = date ? formatClockText(date) : '';
    const result = await this.execute(() => this.protocol.setClockAsString(time), options);
    this.facts.config = { ...this.config, clockAsString: { time } };
    return result;
  }

  #requireUsbl(): void {
    this.requireCommandMode();
    if (!getFirmwareSupport(this.fwVersion).supportsUsbl) {
      throw new Error('USBL configuration requires firmware 5.0.0 or newer');
    }
  }

  async #read<Name extends SettingsQuery>(name: Name, options?: Options) {
    const makeCommand = this.protocol[name] as () => InstrumentCommand<ReplyOf<Name>, false>;
    const reply = await this.execute(makeCommand, { timeout: ANSWER_TIMEOUT_MS, ...options });
    if (reply !== true) this.facts.config = { ...this.config, [settingsKey(name)]: reply };
    return reply;
  }

  /** @param written what is merged into the group, when it is not what was sent */
  async #write<Name extends Extract<CommandName, `set${string}`>>(
    name: Name,
    sent: ArgumentOf<Name>,
    options?: Options,
    written: object = sent as object,
  ) {
    const makeCommand = this.protocol[name] as (argument: typeof sent) => InstrumentCommand<undefined, false>;
    const result = await this.execute(() => makeCommand(sent), { timeout: ANSWER_TIMEOUT_MS, ...options });
    const key = settingsKey(name);
    this.facts.config = { ...this.config, [key]: { ...this.config[key], ...written } } as InstrumentConfig;
    return result;
  }
}
