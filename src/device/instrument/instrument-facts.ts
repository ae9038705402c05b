import { shallowReactive } from 'vue';
import type { FirmwareVersion, HardwareVersion } from '../types';
import type { InstrumentConfig, ReplyOf } from './settings-types';

export interface InstrumentFacts {
  id: ReplyOf<'getId'>;
  ip: ReplyOf<'readIp'>;
  fwVersion: Partial<FirmwareVersion>;
  hwVersion: Partial<HardwareVersion>;
  config: InstrumentConfig;
  /** The settings that have arrived while all settings are being read. They replace `config` at the end. */
  configBeingRead?: InstrumentConfig;
  /** When `config.clockAsString` was read or set, in ms since 1970. */
  clockTextAt: number;
  /** The `clockOffset()` of that moment. If the computer's clock was set since, both clocks have to be compared again. */
  clockTextOffset: number;
  /** Counts how often all settings have been read, so that copies of them can be updated. */
  settingsReads: number;
  /** A typed command or a script may have changed settings, which have not been read since. */
  hasUnreadChanges: boolean;
  /** After a measurement or restart, the settings could not be read again: `config` may have old values. */
  isOutdated: boolean;
  /** The recorder is being erased, for any reason. */
  isErasing: boolean;
  /** Counts how often the recorder was erased, so that lists of recordings can be updated. */
  erasures: number;
  /** The reason why the last `initialize` returned false. */
  initializeError?: unknown;
}

/** Reactive. Each member is empty until it has been read. */
export const createInstrumentFacts = () =>
  shallowReactive<InstrumentFacts>({
    id: {},
    ip: {},
    fwVersion: {},
    hwVersion: {},
    config: {},
    clockTextAt: NaN,
    clockTextOffset: NaN,
    settingsReads: 0,
    hasUnreadChanges: false,
    isOutdated: false,
    isErasing: false,
    erasures: 0,
  });
