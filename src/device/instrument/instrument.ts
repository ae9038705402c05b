import { effectScope, markRaw, watch } from 'vue';
import { SECRET_MASK } from '../../core';
import type { FirstData } from '../connection/first-data';
import type { Device } from '../types';
import { createInstrumentFacts } from './instrument-facts';
import { createInstrumentMeasurement } from './instrument-measurement';
import { createInstrumentRecords } from './instrument-records';
import { createInstrumentSession } from './instrument-session';
import { createMaintenanceOperations } from './maintenance-operations';
import { createRefreshOperations } from './refresh-operations';
import { SavedSettings } from './saved-settings';
import { createSettingsOperations } from './settings-operations';
import type { InstrumentConfig } from './settings-types';

/** Returns the settings for display and export, with a masked password. */
function masked(config: InstrumentConfig): InstrumentConfig {
  const { ethernet } = config;
  if (!ethernet?.password) return config;
  return { ...config, ethernet: { ...ethernet, password: SECRET_MASK } };
}

/**
 * A connected Talvane, or a Talvane whose recording is being played. The object belongs to one connection and is never used
 * for another one. Call `dispose` when it is no longer needed.
 */
export function createInstrument(device: Device, firstData?: FirstData) {
  const link = device.linkCount;
  const hasLink = () => device.isConnected && device.linkCount === link;
  const facts = createInstrumentFacts();
  const savedSettings = new SavedSettings();

  const session = createInstrumentSession(device);
  const { changeSettings, forget, ...settings } = createSettingsOperations(facts, savedSettings, session);
  const maintenance = createMaintenanceOperations(facts, savedSettings, session, { changeSettings, forget });
  const refresh = createRefreshOperations(facts, savedSettings, session, firstData);
  const records = createInstrumentRecords(device, facts, hasLink);
  const { followSaves, ...measurement } = createInstrumentMeasurement({
    facts,
    savedSettings,
    session,
    records,
    refreshAfter: refresh.refreshAfter,
  });

  const scope = effectScope(true);
  if (device.connectionType !== 'FILE') {
    scope.run(() => {
      records.followMeasurements();
      watch(device.state.isConnected, () => scope.stop(), { flush: 'sync' }); // the next connection gets a new instrument object
      followSaves();
    });
  }

  // Raw, since a view may store the object in reactive state.
  return markRaw({
    type: 'talvane' as const,
    device,
    protocol: session.protocol,
    savedSettings,
    data: records.data,
    dataNew: records.dataNew,
    replacement: records.replacement,

    get id() {
      return facts.id;
    },
    get ip() {
      return facts.ip;
    },
    get fwVersion() {
      return facts.fwVersion;
    },
    get hwVersion() {
      return facts.hwVersion;
    },
    get config() {
      return facts.config;
    },
    /** The settings that the instrument will use after its next restart. `config` has the current settings. */
    get savedConfig() {
      return savedSettings.over(facts.config);
    },
    get maskedConfig() {
      return masked(facts.config);
    },
    get clockTextAt() {
      return facts.clockTextAt;
    },
    get clockTextOffset() {
      return facts.clockTextOffset;
    },
    get settingsReads() {
      return facts.settingsReads;
    },
    get hasUnreadChanges() {
      return facts.hasUnreadChanges;
    },
    get isOutdated() {
      return facts.isOutdated;
    },
    get isErasing() {
      return facts.isErasing;
    },
    get erasures() {
      return facts.erasures;
    },
    /** Counts the restarts that were noticed on this connection. */
    get restarts() {
      return savedSettings.restarts.value;
    },
    get initializeError() {
      return facts.initializeError;
    },

    get isConnected() {
      return device.isConnected;
    },
    /** Permanently false after the connection has closed: the next one can lead to a different instrument. */
    get hasLink() {
      return hasLink();
    },
    get isStreaming() {
      return device.isStreaming;
    },
    get onNetwork() {
      return device.connectionType === 'NETWORK';
    },

    getError: session.getError,
    explainFailure: session.explainFailure,
    explainAndReport: session.explainAndReport,
    ...settings,
    ...maintenance,
    ...refresh,
    ...measurement,
    startRecorder: device.startRecorder,
    stopRecorder: device.stopRecorder,

    dispose(): void {
      scope.stop();
      records.data.dispose();
      records.dataNew.stop();
    },
  });
}

export type Instrument = ReturnType<typeof createInstrument>;
