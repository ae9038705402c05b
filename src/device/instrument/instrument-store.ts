import { defineStore } from 'pinia';
import { computed, nextTick, shallowRef, watch } from 'vue';
import { errorOfKind, isErrorOfKind, isNotConnected, isRefused, isTimeout } from '../../core';
import { useConnectionStore } from '../link/connection/connection-store';
import { FOREIGN_DEVICE, foreignDevice, notConnectedError } from '../link/errors';
import { hasUndecidedCalibration, restoreAhrsStream } from './field-calibration-settings';
import type { Instrument } from './instrument';
import { createInstrumentView } from './instrument-view';
import { createMeasurementControl } from './measurement-control';
import { createSameInstrumentCheck } from './same-instrument';
import { reportNoData } from './silence';
import { createTaskQueue } from './task-queue';

/** Tells the user what is wrong, which is not always the kind of device. */
function connectFailure({ isConnected, initializeError: cause }: Instrument): Error {
  if (!isConnected || isNotConnected(cause)) return notConnectedError();
  if (isErrorOfKind(cause, FOREIGN_DEVICE)) return foreignDevice();
  if (isTimeout(cause)) return new Error('The instrument does not respond', { cause });
  return errorOfKind('NotCompatibleError', 'Connected device is not compatible with Korvel Talvane', cause);
}

/** One that measures in silence says who it is only after its measurement. */
async function isMeasuring(instrument: Instrument): Promise<boolean> {
  if (!isRefused(instrument.initializeError)) return instrument.isStreaming;
  return (await instrument.device.activity.ask(false).catch(() => undefined)) === 'measures';
}

/** The current instrument and its measurement, for the whole application. */
export const useInstrumentStore = defineStore('instrumentStore', () => {
  const { device, reconnectOverlay } = useConnectionStore();
  const current = shallowRef<Instrument | null>(null);
  /** Another instrument comes, or none: for a moment every view is without. */
  const isChanging = shallowRef(false);
  const view = createInstrumentView(current);

  const isRefreshing = shallowRef(false);
  const isPaused = shallowRef(false);
  const isUpdatingFw = shallowRef(false);
  const isRebooting = computed(() => device.state.isRestarting.value);
  const isTransparent = computed(() => device.state.isTransparent.value);
  const showSaveCalibrationDialog = shallowRef(false);

  watch(
    [view.isStreaming, isRebooting],
    ([isStreaming, isRestarting]) => {
      const isFile = current.value?.device.connectionType === 'FILE'; // its last data are shown at its end
      if (isStreaming || isRestarting || isFile) isPaused.value = false;
    },
    { flush: 'sync' }, // one measurement may take the place of another at once
  );

  watch(device.state.silence, (silence) => {
    if (silence) reportNoData(silence, current.value?.config, useConnectionStore().isDataConnection);
  });

  const requireSameInstrument = createSameInstrumentCheck({
    current,
    isUpgrading: () => isUpdatingFw.value,
    isRestarting: () => isRebooting.value,
    async connectAnew() {
      const message = 'A different instrument is connected. Reading its settings...';
      // The reconnect begins first, or the closed link would count as lost.
      await Promise.all([reconnectOverlay({ message }), device.disconnect()]).catch(console.error);
    },
  });
  /** Whoever reads or writes settings takes a turn for it, or one would undo what the other has done. */
  const turns = createTaskQueue(requireSameInstrument);
  watch(view.isStreaming, (isStreaming, wasStreaming) => {
    if (isStreaming !== false || !wasStreaming || view.connectionType.value !== 'UART') return;
    // Nobody could be asked until now. The question comes with the turn, after whatever the end has still to do.
    turns.queueTask(async () => {});
  });
  let newest: Instrument | null = null;

  /** Counts how often an instrument has come, gone or restarted, or begun or ended a measurement. */
  const changeCount = shallowRef(0);
  watch(
    [current, view.isInstrumentConnected, isRebooting, view.isStreaming],
    () => {
      changeCount.value += 1;
      showSaveCalibrationDialog.value = false;
    },
    { flush: 'sync' },
  );

  async function readNewInstrument(instrument: Instrument): Promise<void> {
    isRefreshing.value = true;
    try {
      if (!(await instrument.initialize()) && !(await isMeasuring(instrument)))
        throw connectFailure(instrument);
      if (instrument !== newest) throw notConnectedError(); // its link has gone meanwhile
      if (!instrument.isStreaming) await restoreAhrsStream(instrument);
    } catch (error) {
      instrument.dispose();
      throw error;
    } finally {
      isRefreshing.value = false;
    }
  }

  async function setInstrument(instrument: Instrument | null): Promise<void> {
    newest = instrument;
    if (instrument) {
      const isFile = instrument.device.connectionType === 'FILE';
      if (!isFile && !isUpdatingFw.value && !instrument.isStreaming) await readNewInstrument(instrument);
    } else {
      isUpdatingFw.value = false;
    }
    const previous = current.value;
    if (previous === instrument) return;
    previous?.dispose();
    if (instrument) isPaused.value = false; // its records reach the screens, whatever was paused before
    // Views subscribe when they are set up: those of the previous instrument go before the next appears.
    isChanging.value = true;
    current.value = instrument;
    await nextTick();
    isChanging.value = false;
    if (instrument && hasUndecidedCalibration(instrument)) showSaveCalibrationDialog.value = true;
  }

  async function readAgain(): Promise<void> {
    isRefreshing.value = true;
    try {
      await current.value?.refreshAll();
    } finally {
      isRefreshing.value = false;
    }
  }

  /** The settings may have changed on a link that has stayed. */
  async function refreshAfter(event: string): Promise<void> {
    const instrument = current.value;
    if (!instrument?.isConnected || instrument.isStreaming || isTransparent.value) return;
    isRefreshing.value = true;
    try {
      await instrument.refreshAfter(event);
      if (instrument.isConnected) await restoreAhrsStream(instrument);
    } finally {
      isRefreshing.value = false;
    }
  }

  /** Neither a file nor a measuring instrument tells its settings. The end of a measurement reads them anyway. */
  async function readChanges(): Promise<void> {
    const isPossible = !current.value?.isStreaming && !isTransparent.value;
    if (current.value?.hasUnreadChanges && isPossible) await readAgain();
  }

  let knownRestarts = 0;
  watch(isRebooting, (isRestarting) => {
    const { value: restarts } = device.state.restarts;
    if (isRestarting || restarts === knownRestarts) return;
    knownRestarts = restarts;
    turns.queueTask(() => refreshAfter('The instrument has restarted'));
  });
  watch(isTransparent, (isStillTransparent) => {
    if (isStillTransparent || isRebooting.value || !device.isConnected) return; // otherwise they are read anyway
    turns.queueTask(() => refreshAfter('The instrument has left transparent mode'));
  });

  const measurement = createMeasurementControl({
    state: device.state,
    current,
    isRefreshing,
    isPaused,
    turns,
    showSaveCalibrationDialog,
    inAhrsEstimationMode: view.inAhrsEstimationMode,
    supportsNoiseTest: view.supportsNoiseTest,
    disconnect: () => useConnectionStore().disconnect(),
  });

  return {
    instrument: computed(() => (isChanging.value ? null : current.value)),
    ...view,
    isRefreshing,
    isPaused,
    isUpdatingFw,
    showSaveCalibrationDialog,
    isClearingLogs: shallowRef(false),
    /** From the command to the moment when it takes the next one. */
    isRebooting,
    /** Every line goes to a unit inside the instrument. */
    isTransparent,
    /** Changes when the instrument goes, restarts or measures: questions about it have no answer any more then. */
    changeCount,
    /** The simulated valid bottom track is on. */
    isGeneratingValidBt: shallowRef(false),
    /** The recorder holds files; null until it was asked. */
    hasFiles: shallowRef<boolean | null>(null),
    setInstrument,
    /** Reads identity, firmware and every setting again. */
    refreshInstrument: () => turns.runInQueue(readAgain),
    /** The same, if lines that somebody has written may have changed settings. */
    readChangedSettings: () => turns.runInQueue(readChanges),
    runInQueue: turns.runInQueue,
    queueTask: turns.queueTask,
    /** For work on the instrument that takes no turn, before it begins. */
    requireSameInstrument,
    isQueueBusy: turns.isQueueBusy,
    ...measurement,
  };
});

export type InstrumentStore = ReturnType<typeof useInstrumentStore>;
