import { shallowReactive } from 'vue';
import type { FirmwareVersion, HardwareVersion, InstrumentConfig } from '../types';
import type { ReplyOf } from './settings-types';

/** What is known of an instrument. */
export interface InstrumentFacts {
  id: ReplyOf<'getId'>;
  ip: ReplyOf<'readIp'>;
  fwVersion: Partial<FirmwareVersion>;
  hwVersion: Partial<HardwareVersion>;
  config: InstrumentConfig;
  /** While all settings are read, those that have come. They take the place of `config` at the end. */
  configBeingRead?: InstrumentConfig;
  /** When `config.clockAsString` was read or set, in ms since 1970. */
  clockTextAt: number;
  /** How often all settings have been read: whoever keeps a copy of them follows it. */
  settingsReads: number;
  /** A line that somebody has written may have changed settings, and they have not been read since. */
  hasUnreadChanges: boolean;
  /** After a measurement or restart, the settings could not be read again: `config` may have old values. */
  isOutdated: boolean;
  /** Its recorder is being erased, whoever wants it. */
  isErasing: boolean;
  /** How often that was done: whoever lists the recordings follows it. */
  erasures: number;
  /** Why the last `initialize` gave false. */
  initializeError?: unknown;
}

/** Each is empty until it has been read. Observable: whoever looks at one follows it. */
export const createInstrumentFacts = () =>
  shallowReactive<InstrumentFacts>({
    id: {},
    ip: {},
    fwVersion: {},
    hwVersion: {},
    config: {},
    clockTextAt: NaN,
    settingsReads: 0,
    hasUnreadChanges: false,
    isOutdated: false,
    isErasing: false,
    erasures: 0,
  });
