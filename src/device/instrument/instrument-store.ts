import { defineStore } from 'pinia';
import { computed, shallowRef, toRefs, triggerRef, watch } from 'vue';
import { errorOfKind, isNotConnected, isTimeout, sleep } from '../../core';
import { useConnectionStore } from '../link/connection/connection-store';
import { notConnected } from '../link/errors';
import { streamingFlags } from '../live/streaming-flags';
import { getFirmwareSupport } from './firmware';
import type { Instrument } from './instrument';
import { createInstrumentView } from './instrument-view';
import { createMeasurementControl } from './measurement-control';

/** A hidden window draws no frames, but must not be kept waiting. */
const LONGEST_FRAME_MS = 50;

function nextFrame(): Promise<unknown> {
  const drawn = new Promise((resolve) => globalThis.requestAnimationFrame?.(resolve));
  return Promise.race([drawn, sleep(LONGEST_FRAME_MS)]);
}

/** Tells the user what is wrong, which is not always the kind of device. */
function connectFailure({ isConnected, initializeError: cause }: Instrument): Error {
  if (!isConnected || isNotConnected(cause)) return notConnected();
  if (isTimeout(cause)) return new Error('The instrument does not answer', { cause });
  return errorOfKind('NotCompatibleError', 'Connected device is not compatible with Korvel Talvane', cause);
}

/** The current instrument and its measurement, for the whole application. */
export const useInstrumentStore = defineStore('instrumentStore', () => {
  const current = shallowRef<Instrument | null>(null);
  /** Hidden for a frame, the instrument appears anew to every view that depends on it. */
  const isHidden = shallowRef(false);
  const view = createInstrumentView(current);
  const flags = toRefs(streamingFlags);

  const isRefreshing = shallowRef(false);
  /** Measures in any mode; null without an instrument. */
  const isStreaming = shallowRef<boolean | null>(null);
  const isFieldCalibrating = shallowRef(false);
  const isPaused = shallowRef(false);
  const isUpdatingFw = shallowRef(false);
  const showSaveCalibrationDialog = shallowRef(false);

  watch(
    isStreaming,
    (streaming) => {
      if (streaming === false) clearArrivals();
    },
    { flush: 'sync' },
  );

  function clearArrivals(): void {
    streamingFlags.isStreamingNav = false;
    streamingFlags.isStreamingAdcp = false;
    streamingFlags.isStreamingCurrentProfile = false;
  }

  function clearStreaming(streaming: false | null): void {
    isStreaming.value = streaming;
    isFieldCalibrating.value = false;
    clearArrivals();
    streamingFlags.isStreamingSpectrum = false;
    streamingFlags.isStreamingNoiseTest = false;
  }

  function followDevice({ device: { state }, fwVersion }: Instrument): void {
    const isNoiseTest = getFirmwareSupport(fwVersion).supportsNoiseTest && state.isStreamingNoiseTest.value;
    isStreaming.value =
      state.isStreaming.value ||
      state.isStreamingSpectrum.value ||
      isNoiseTest ||
      state.isFieldCalibrating.value;
    streamingFlags.isStreamingSpectrum = state.isStreamingSpectrum.value;
    streamingFlags.isStreamingNoiseTest = isNoiseTest;
  }

  let newest: Instrument | null = null;

  async function readNewInstrument(instrument: Instrument): Promise<void> {
    isRefreshing.value = true;
    try {
      if (!(await instrument.initialize())) throw connectFailure(instrument);
      if (instrument !== newest) throw notConnected(); // its link has gone meanwhile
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
      followDevice(instrument);
    } else {
      clearStreaming(null);
      isUpdatingFw.value = false;
    }
    if (current.value !== instrument) {
      current.value?.dispose();
      if (instrument) isPaused.value = false; // its records reach the screens, whatever was paused before
    }
    current.value = instrument;
    await triggerInstrument();
  }

  /** Reads identity, firmware and every setting again. */
  async function refreshInstrument(): Promise<void> {
    const instrument = current.value;
    if (!instrument) return;
    isRefreshing.value = true;
    try {
      await instrument.refreshAll();
      await triggerInstrument();
      if (current.value !== instrument) return; // its link has gone meanwhile
      followDevice(instrument);
      isFieldCalibrating.value = instrument.device.state.isFieldCalibrating.value;
    } finally {
      isRefreshing.value = false;
    }
  }

  /** The instrument's plain members are not observable: everything that shows them starts anew. */
  async function triggerInstrument(): Promise<void> {
    triggerRef(current);
    isHidden.value = true;
    await nextFrame();
    isHidden.value = false;
    await sleep(20);
  }

  const measurement = createMeasurementControl({
    current,
    isRefreshing,
    isStreaming,
    isFieldCalibrating,
    isPaused,
    showSaveCalibrationDialog,
    inAhrsEstimationMode: view.inAhrsEstimationMode,
    supportsNoiseTest: view.supportsNoiseTest,
    clearStreaming: () => clearStreaming(false),
    triggerInstrument,
    disconnect: () => useConnectionStore().disconnect(),
  });

  return {
    instrument: computed(() => (isHidden.value ? null : current.value)),
    /** The same, but never hidden: for whoever runs a command. */
    commandedInstrument: computed(() => current.value),
    ...view,
    ...flags,
    isRefreshing,
    isStreaming,
    isFieldCalibrating,
    isPaused,
    isUpdatingFw,
    showSaveCalibrationDialog,
    isClearingLogs: shallowRef(false),
    /** The simulated valid bottom track is on. */
    isGeneratingValidBt: shallowRef(false),
    /** The recorder holds files; null until it was asked. */
    hasFiles: shallowRef<boolean | null>(null),
    setInstrument,
    refreshInstrument,
    triggerInstrument,
    ...measurement,
  };
});

export type InstrumentStore = ReturnType<typeof useInstrumentStore>;
