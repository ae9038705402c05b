/*
 * Starts the spectrum and the noise test, and gives the instrument its own bottom-track settings
 * back afterwards. On firmware without a spectrum bandwidth setting, a spectrum borrows the
 * bottom-track mode and bandwidth, and the originals wait in `savedOverrides` under the serial
 * number. They are restored as soon as the instrument is idle, or at the latest before a
 * measurement in another mode starts. `isWorking` blocks the idle restore while a start is under
 * way. Two further watchers warn when the instrument leaves, or measures, with borrowed settings.
 */
import { defineStore } from 'pinia';
import { computed, ref, shallowRef, watch } from 'vue';
import { genericLog, LogMap } from '../../core';
import { getFirmwareSupport, useInstrumentStore, type Instrument } from '../../device';
import { useAppStore } from '../app-store/app-store';
import { spectrumPageDefaults } from '../app-store/page-defaults';
import { reportCommandFailure } from '../command-failure';
import { useSetupStore } from '../setup/setup-store';
import { commandOptions, requireLiveInstrument } from '../setup/sync/tab-setup';
import {
  applyOverride,
  confirmListening,
  createOverride,
  hasTemporarySettings,
  isOverridden,
  restoreSettings,
  savedOverrides,
  type SpectrumBandwidth,
} from './bottom-track-override';

/** The fields of the page's state with the threshold box of each bandwidth. */
export const thresholdBoxFields = {
  Broadband: {
    floor: 'broadBandThresholdBoxFloor',
    roof: 'broadBandThresholdBoxRoof',
    radius: 'broadBandThresholdBoxRadius',
  },
  Narrowband: {
    floor: 'narrowBandThresholdBoxFloor',
    roof: 'narrowBandThresholdBoxRoof',
    radius: 'narrowBandThresholdBoxRadius',
  },
} as const;

/** After this time, the records have shown whether a measurement that was already running is a spectrum. */
const MODE_KNOWN_AFTER_MS = 5000;

/** Starts the spectrum and the noise test, and restores the instrument's settings afterwards. */
export const useSpectrumStore = defineStore('spectrumStore', () => {
  const appStore = useAppStore();
  const instrumentStore = useInstrumentStore();
  const { configuration } = useSetupStore();

  const bandwidthReadable = ref<SpectrumBandwidth>('Broadband');
  /** A spectrum or noise test is being started. */
  const isWorking = shallowRef(false);
  /** The instrument on which a spectrum was last started. */
  let started: Instrument | undefined;

  // Prepares the instrument for the chosen bandwidth. Firmware with its own setting gets one
  // command and a save, and no override is stored, so there is nothing to restore later.
  async function setBandwidth(): Promise<void> {
    const instrument = requireLiveInstrument();
    const { id, fwVersion } = instrument;
    const options = commandOptions(configuration);
    const supports = getFirmwareSupport(fwVersion);
    if (supports.supportsSpectrumBandwidth) {
      await instrument.setSpectrum(bandwidthReadable.value === 'Narrowband' ? 'NARROW' : 'BROAD', options);
      await instrument.saveSettings({ config: true }, options);
      return;
    }
    const { supportsBottomTrackHardware } = supports;
    // `createOverride` throws if the bottom-track or mission settings are unknown, so they have to
    // be read first.
    await confirmListening(instrument, supportsBottomTrackHardware, options);
    // If an earlier spectrum has not been restored yet, the current settings are borrowed ones and
    // must not be stored as the originals. With an original mode of AUTO, a Narrowband spectrum
    // sets FAST_ACQ; a Broadband spectrum after it still records AUTO as the mode to restore.
    const pending = savedOverrides.get(id.serialNumber);
    const override = createOverride(
      instrument,
      bandwidthReadable.value,
      supportsBottomTrackHardware,
      pending,
    );
    await applyOverride(instrument, override, options);
  }

  function resetThresholdBox(bandwidth: SpectrumBandwidth): void {
    const fields = Object.values(thresholdBoxFields[bandwidth]);
    const defaults = fields.map((field) => [field, spectrumPageDefaults[field]]);
    Object.assign(appStore.spectrumPageState, Object.fromEntries(defaults));
  }

  // Runs one start at a time: a call during another start returns at once, without a report.
  // Failures are reported here, so the returned promise doesn't reject because of `work`.
  async function start(message: string, work: () => Promise<unknown>): Promise<void> {
    if (isWorking.value) return;
    isWorking.value = true;
    try {
      await work();
    } catch (error) {
      await reportCommandFailure(error, message, LogMap.START_PARSING_FAILED);
    } finally {
      isWorking.value = false;
    }
  }

  // Gives the borrowed settings back, if there are any for this serial number; a serial number of
  // 0 counts as none. Failures are reported with the text in `failure` and not thrown. The stored
  // override then remains, so a later call can try again.
  async function restore(instrument: Instrument, failure: string): Promise<void> {
    const { serialNumber } = instrument.id;
    const override = serialNumber && savedOverrides.get(serialNumber);
    if (!override) return;
    const options = commandOptions(configuration);
    try {
      const hasHardware = override.during.bottomTrackHardware !== undefined;
      await confirmListening(instrument, hasHardware, options);
      await instrument.refreshId(); // after the settings, so that they are known to belong to this instrument
    } catch (error) {
      await reportCommandFailure(error, failure, LogMap.START_PARSING_FAILED);
      return;
    }
    // The original and the borrowed values both count as untouched. If AUTO was replaced by
    // FAST_ACQ, either mode lets the restore go on, but any other mode was set by someone else and
    // is kept.
    if (isOverridden(instrument, override)) {
      // Forgets the override, or the next restore would repeat this warning.
      savedOverrides.set(serialNumber);
      await genericLog('Bottom-track settings not restored', {
        code: LogMap.START_PARSING_FAILED,
        notifyUser: true,
        notifyOptions: {
          color: 'warning',
          message:
            'The bottom-track settings were changed after the last spectrum and have not been restored',
          caption: 'Check the bottom-track mode and bandwidth under Setup, Configuration.',
        },
      });
      return;
    }
    try {
      await restoreSettings(instrument, override, options);
    } catch (error) {
      await reportCommandFailure(error, failure, LogMap.START_PARSING_FAILED);
      return;
    }
    await genericLog('Bottom-track settings restored after the spectrum', {
      level: 'INFO',
      code: LogMap.COMMAND_OK,
      notifyUser: instrument !== started, // the user doesn't expect this after a lost connection
    });
    await instrument.refreshAll().catch(() => {}); // settings that depend on the mode are unknown until then
  }

  /** The instrument, if its settings can be restored now. If it was measuring when it was connected, it is identified later. */
  const idleInstrument = computed(() => {
    const { instrument, hasLiveInstrument, isStreaming, id } = instrumentStore;
    // `isWorking` keeps this null between sending the borrowed settings and the start of the
    // spectrum, or they would be restored too early. If the start fails, it becomes the instrument
    // again, which triggers the restore.
    return hasLiveInstrument && id.serialNumber > 0 && !isStreaming && !isWorking.value ? instrument : null;
  });
  async function restoreIfIdle(): Promise<void> {
    if (!idleInstrument.value) return; // changed while the task was waiting
    await restore(idleInstrument.value, 'Could not restore initial bandwidth settings');
  }
  watch(
    idleInstrument,
    (instrument) => {
      if (instrument) instrumentStore.queueTask(restoreIfIdle);
    },
    { immediate: true, flush: 'sync' }, // before any code can start a measurement
  );

  // The instrument may have refused to restore its settings after the spectrum.
  instrumentStore.settleBeforeStart(async (instrument, mode) => {
    // A spectrum needs the borrowed settings that `setBandwidth` has just sent.
    if (mode === 'spectrum') return;
    await restore(
      instrument,
      'The instrument still has the temporary bottom-track settings of the last spectrum',
    );
  });

  watch(
    () => (instrumentStore.isInstrumentConnected ? instrumentStore.id : undefined),
    (now, gone) => {
      // The id can also be replaced while the same instrument stays connected, which is no reason
      // to warn. A switch to another serial number counts as leaving.
      if (!gone || gone.serialNumber === now?.serialNumber || !hasTemporarySettings(gone.serialNumber))
        return;
      void genericLog(
        'The instrument was disconnected with the temporary bottom-track settings of the last spectrum',
        {
          code: LogMap.START_PARSING_FAILED,
          notifyUser: true,
          notifyOptions: {
            color: 'warning',
            message: `${gone.instrumentName} SN ${gone.serialNumber} still has the temporary bottom-track settings of the last spectrum`,
            caption: 'Connect to it again before the next dive to restore the original settings.',
          },
        },
      );
    },
  );

  function warnOfForeignStart(): void {
    // Checked when the timer ends, so an override that was restored or dropped in the meantime
    // causes no warning.
    if (!hasTemporarySettings(instrumentStore.id.serialNumber)) return;
    void genericLog(
      'A measurement was started with the temporary bottom-track settings of the last spectrum',
      {
        code: LogMap.START_PARSING_FAILED,
        notifyUser: true,
        notifyOptions: {
          color: 'warning',
          message:
            'The instrument is measuring with the temporary bottom-track settings of the last spectrum',
          caption:
            'The measurement was started before the original settings were restored. To restore them, stop the instrument and start it again in this application.',
        },
      },
    );
  }
  // The timer is cancelled if the mode changes first: a measurement that leaves `standard` after
  // 3000 ms gives no warning.
  watch(
    () => instrumentStore.instrument?.device.state.mode.value === 'standard',
    (isMeasuring, _before, onCleanup) => {
      if (!isMeasuring) return;
      const timer = setTimeout(warnOfForeignStart, MODE_KNOWN_AFTER_MS);
      onCleanup(() => clearTimeout(timer));
    },
  );

  return {
    bandwidthReadable,
    bandwidthReadableOptions: ['Broadband', 'Narrowband'] satisfies SpectrumBandwidth[],
    isWorking,

    /** Reports a failure itself, like `startNoiseTest`. */
    startSpectrum: () =>
      start('Could not start spectrum', async () => {
        resetThresholdBox(bandwidthReadable.value);
        // The bandwidth has to be set before the start; if this throws, the spectrum is not
        // started and `started` keeps its old value.
        await instrumentStore.runInQueue(setBandwidth);
        started = requireLiveInstrument();
        await instrumentStore.startSpectrum();
      }),

    startNoiseTest: () =>
      start('Could not start noise test', async () => {
        // The noise test resets the Broadband box, whichever bandwidth is selected for the
        // spectrum.
        resetThresholdBox('Broadband');
        await instrumentStore.startNoiseTest();
      }),
  };
});
