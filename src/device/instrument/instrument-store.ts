import { defineStore } from 'pinia';
import { computed, nextTick, shallowRef, watch } from 'vue';
import { errorOfKind, isErrorOfKind, isNotConnected, isRefused, isTimeout } from '../../core';
import { useConnectionStore } from '../connection/connection-store';
import { FOREIGN_DEVICE, foreignDeviceError, notConnectedError } from '../errors';
import { hasUndecidedCalibration, restoreAhrsStream } from './field-calibration-settings';
import type { Instrument } from './instrument';
import { createInstrumentView } from './instrument-view';
import { createMeasurementControl } from './measurement-control';
import { createSameInstrumentCheck } from './same-instrument';
import { reportNoData } from './silence';
import { createTaskQueue } from './task-queue';

/** Returns the error to show after a failed connection. Not every failure means that the device is incompatible. */
function connectFailure({ isConnected, initializeError: cause }: Instrument): Error {
  if (!isConnected || isNotConnected(cause)) return notConnectedError();
  if (isErrorOfKind(cause, FOREIGN_DEVICE)) return foreignDeviceError();
  if (isTimeout(cause)) return new Error('The instrument does not respond', { cause });
  return errorOfKind('NotCompatibleError', 'Connected device is not compatible with Korvel Talvane', cause);
}

/** An instrument that is measuring without sending data refuses ID until the measurement has ended. */
async function isMeasuring(instrument: Instrument): Promise<boolean> {
  if (!isRefused(instrument.initializeError)) return instrument.isStreaming;
  return (await instrument.device.activity.ask(false).catch(() => undefined)) === 'measures';
}

/** The current instrument and its measurement, for the whole application. */
export const useInstrumentStore = defineStore('instrumentStore', () => {
  const { device, reconnectOverlay } = useConnectionStore();
  const current = shallowRef<Instrument | null>(null);
  /** The current instrument is being replaced or removed. In this moment, no view has an instrument. */
  const isChanging = shallowRef(false);
  const view = createInstrumentView(current);

  /** See `InstrumentServices`. */
  const formerSerialNumber = shallowRef<number>();
  let isChangeReported = false;

  const isRefreshing = shallowRef(false);
  const isPaused = shallowRef(false);
  const isUpdatingFw = shallowRef(false);
  const isRebooting = computed(() => device.state.isRestarting.value);
  const isTransparent = computed(() => device.state.isTransparent.value);
  const isGeneratingValidBt = shallowRef(false);
  const showSaveCalibrationDialog = shallowRef(false);

  watch(
    [view.isStreaming, isRebooting],
    ([isStreaming, isRestarting]) => {
      const isFile = current.value?.device.connectionType === 'FILE'; // the last data of a file stays visible at its end
      if (isStreaming || isRestarting || isFile) isPaused.value = false;
    },
    { flush: 'sync' }, // one measurement can immediately follow another
  );

  watch(device.state.silence, (silence) => {
    if (silence) reportNoData(silence, current.value?.config, useConnectionStore().isDataConnection);
  });

  const { requireSameInstrument, leaveInstrument } = createSameInstrumentCheck({
    current,
    isUpgrading: () => isUpdatingFw.value,
    isRestarting: () => isRebooting.value,
    async connectAnew() {
      isUpdatingFw.value = false;
      isChangeReported = true;
      const message = 'A different instrument is connected. Reading its settings...';
      // The reconnect has to start first. Otherwise, the closed connection would count as lost.
      await Promise.all([reconnectOverlay({ message }), device.disconnect()]).catch(console.error);
    },
  });
  /** All code that reads or writes settings uses this queue, so that concurrent work can't undo its changes. */
  const queue = createTaskQueue(requireSameInstrument);
  watch(view.isStreaming, (isStreaming, wasStreaming) => {
    if (isStreaming !== false || !wasStreaming || view.connectionType.value !== 'UART') return;
    // A measuring instrument can't be asked for its identity. The queue asks before each task, so an empty task is enough now.
    queue.queueTask(async () => {});
  });
  let newest: Instrument | null = null;

  /** Counts changes of the instrument: connected, disconnected, restarted, measurement started or stopped. */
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
      if (instrument !== newest) throw notConnectedError(); // disconnected in the meantime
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
    if (previous) {
      formerSerialNumber.value = isChangeReported ? undefined : previous.id.serialNumber;
      previous.dispose();
    }
    isChangeReported = false;
    if (instrument) isPaused.value = false; // the new instrument's records are shown, even if the previous instrument was paused
    // Views subscribe in their setup, so the views of the previous instrument are destroyed first.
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

  /** Reads the instrument again if its settings may have changed without a new connection. */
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

  /** Does nothing for a file or a measuring instrument: settings are read at the end of a measurement anyway. */
  async function readChanges(): Promise<void> {
    const isPossible = !current.value?.isStreaming && !isTransparent.value;
    if (current.value?.hasUnreadChanges && isPossible) await readAgain();
  }

  let knownRestarts = 0;
  watch(isRebooting, (isRestarting) => {
    const { value: restarts } = device.state.unexpectedRestarts;
    if (isRestarting || restarts === knownRestarts) return;
    knownRestarts = restarts;
    queue.queueTask(() => refreshAfter('The instrument has restarted'));
  });
  watch(isTransparent, (isStillTransparent) => {
    if (isStillTransparent || isRebooting.value || !device.isConnected) return; // in these cases, the settings will be read anyway
    queue.queueTask(() => refreshAfter('The instrument has left transparent mode'));
  });

  const measurement = createMeasurementControl({
    state: device.state,
    current,
    isRefreshing,
    isPaused,
    queue,
    isGeneratingValidBt,
    showSaveCalibrationDialog,
    inAhrsEstimationMode: view.inAhrsEstimationMode,
    supportsNoiseTest: view.supportsNoiseTest,
    disconnect: () => useConnectionStore().disconnect(),
  });

  return {
    instrument: computed(() => (isChanging.value ? null : current.value)),
    formerSerialNumber,
    ...view,
    isRefreshing,
    isPaused,
    isUpdatingFw,
    showSaveCalibrationDialog,
    isClearingLogs: shallowRef(false),
    /** True from the command until the instrument accepts the next command. */
    isRebooting,
    /** Every line goes to a unit inside the instrument. */
    isTransparent,
    /** Changes when the instrument disconnects, restarts or starts measuring: open questions about it are then outdated. */
    changeCount,
    /** The simulated valid bottom track is on. */
    isGeneratingValidBt,
    /** Whether the recorder contains files; null until this has been read. */
    hasFiles: shallowRef<boolean | null>(null),
    setInstrument,
    /** Reads identity, firmware and every setting again. */
    refreshInstrument: () => queue.runInQueue(readAgain),
    /** Like `refreshInstrument`, but only if typed commands or scripts may have changed settings. */
    readChangedSettings: () => queue.runInQueue(readChanges),
    runInQueue: queue.runInQueue,
    queueTask: queue.queueTask,
    /** Must be called before work on the instrument that doesn't use the queue. */
    requireSameInstrument,
    leaveInstrument,
    isQueueBusy: queue.isQueueBusy,
    ...measurement,
  };
});

export type InstrumentStore = ReturnType<typeof useInstrumentStore>;
