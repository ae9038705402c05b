import { defineStore } from 'pinia';
import { computed, shallowRef, watch } from 'vue';
import { errorText, explainFileError, LogMap, reportFailure } from '../../core';
import {
  createFirmwareUpgrade,
  createInstrumentCommands,
  useInstrumentStore,
  withinRebootTime,
  type FirmwareFileType,
  type FirmwareUpgrade,
} from '../../device';
import { useAppStore } from '../app-store/app-store';
import { explainInterruption } from './interruption';
import { measurementBlocker } from './running-work';
import { rememberedInterruption, rememberInterruption } from './upgrade-memory';
import { createUpgradeSteps } from './upgrade-steps';

/** Why a firmware file can't be taken. The cause stands behind the words of whoever wrapped it. */
function explainBadFile(error: unknown): string {
  const cause = error instanceof Error && error.cause ? error.cause : error;
  return explainFileError(cause) ?? `${errorText(cause)}. Choose another file.`;
}

/**
 * The firmware upgrade, from the file to the confirmation. Its page is built anew while the instrument reboots,
 * so everything that lasts is here, and in the application store's `firmwarePageState`.
 */
export const useFirmwareUpgradeStore = defineStore('firmwareUpgradeStore', () => {
  const appStore = useAppStore();
  const instrumentStore = useInstrumentStore();
  const state = appStore.firmwarePageState;

  const file = shallowRef<File | null>(null);
  const fileType = shallowRef<FirmwareFileType>('zip');
  /** Of the file that was loaded last, with its images. */
  const upgrade = shallowRef<FirmwareUpgrade>();
  const images = computed(() => ({ talvane: upgrade.value?.talvaneFw, dvl: upgrade.value?.dvlFw }));
  const isPackageValid = computed(() => {
    const loaded = Object.values(images.value).filter((image) => image !== undefined);
    return loaded.length > 0 && loaded.every(({ fileOk }) => fileOk);
  });

  /** The start that waits for the list of recordings. */
  const waitingStart = shallowRef<symbol | null>(null);
  /** The user has to decide about the recordings first. Their number is null where the list can't be read. */
  const question = shallowRef<{ fileCount: number | null } | null>(null);

  let run = new AbortController();
  watch(
    () => state.hasStarted,
    (hasStarted) => {
      instrumentStore.isUpdatingFw = hasStarted;
      if (hasStarted) run = new AbortController();
      else run.abort();
    },
    { flush: 'sync' },
  );
  watch(
    () => instrumentStore.isUpdatingFw,
    (isUpdating) => {
      if (!isUpdating && state.hasStarted) interrupt(); // the instrument is gone
    },
    { flush: 'sync' },
  );
  watch(
    () => appStore.showAdvanced,
    (isAdvanced) => {
      if (isAdvanced || fileType.value === 'zip') return loadFile();
      fileType.value = 'zip'; // nobody could choose another type now
      if (!state.hasStarted) reset();
    },
  );

  /**
   * What happened to the upgrade whose connection was lost, and what to do. Only an instrument that is connected ends
   * this advice: neither a failed attempt, nor a file that is played, nor a new start of the application.
   */
  const interruption = shallowRef(rememberedInterruption());
  watch(() => (state.hasStarted ? explainInterruption(state) : interruption.value), rememberInterruption);

  watch(
    () => instrumentStore.instrument,
    (instrument) => {
      if (!instrument || state.hasStarted) return;
      reset(); // the loaded file was meant for the previous instrument
      if (instrument.device.connectionType !== 'FILE') interruption.value = '';
    },
  );

  function reset(): void {
    appStore.resetFirmwarePageState();
    file.value = null;
    upgrade.value = undefined;
    callOffStart();
  }

  /** Nothing begins behind the user's back once he has cancelled, or gone to another page. */
  function callOffStart(): void {
    waitingStart.value = null;
    question.value = null;
  }

  /** In the middle of an upgrade the page shows how far that is. */
  function openPage(): void {
    if (state.step !== 1 || state.hasStarted) return;
    fileType.value = 'zip';
    reset();
  }

  function interrupt(): void {
    interruption.value = explainInterruption(state);
    reset();
  }

  function isOver(signal: AbortSignal): boolean {
    if (!signal.aborted && !instrumentStore.isInstrumentConnected) interrupt();
    return signal.aborted;
  }

  const refreshInstrument = () => instrumentStore.refreshInstrument().catch(() => {});

  const steps = createUpgradeSteps({
    state,
    getUpgrade: () => upgrade.value,
    getSignal: () => run.signal,
    isOver,
    refreshInstrument,
  });

  async function loadFile(): Promise<void> {
    const picked = file.value;
    const { instrument } = instrumentStore;
    if (!picked || !instrument || state.hasStarted) return;
    const { showAdvanced } = appStore;
    try {
      const loaded = createFirmwareUpgrade(instrument);
      await loaded.loadFwFile(picked, picked.name, fileType.value);
      if (picked !== file.value || state.hasStarted) return; // another choice was made meanwhile
      // In advanced mode the same version may be programmed again.
      const talvaneUpdateNeeded = showAdvanced ? Boolean(loaded.talvaneFw) : loaded.talvaneUpdatedNeeded();
      const dvlUpdateNeeded = showAdvanced ? Boolean(loaded.dvlFw) : loaded.dvlUpdatedNeeded();
      upgrade.value = loaded;
      Object.assign(state, { talvaneUpdateNeeded, dvlUpdateNeeded, showFileInfo: true });
      appStore.dontShowCheckFwDialog = false;
    } catch (error) {
      await reportFailure(error, {
        code: LogMap.FIRMWARE_UPLOAD_FAILURE,
        message: 'Error loading firmware file',
        advice: explainBadFile(error),
      });
    }
  }

  /** Asks about the recordings first, where there are any, or may be. */
  async function startUpgrade({ checkFiles = true } = {}): Promise<void> {
    question.value = null;
    if (!upgrade.value || waitingStart.value || state.hasStarted) return;
    const own = (waitingStart.value = Symbol('start'));
    try {
      await instrumentStore.requireSameInstrument();
      const { hasFiles, count } = checkFiles
        ? await upgrade.value.instrumentHasFiles()
        : { hasFiles: false, count: 0 };
      if (waitingStart.value !== own) return;
      if (hasFiles !== false) question.value = { fileCount: hasFiles ? count : null };
      else beginUpgrade();
    } catch {
      // the instrument is gone, or another one has taken its place, which was told
    } finally {
      if (waitingStart.value === own) waitingStart.value = null;
    }
  }

  function beginUpgrade(): void {
    // Something else has begun while the user was asked.
    if (!upgrade.value || instrumentStore.isStreaming || measurementBlocker()) return;
    Object.assign(state, { hasStarted: true, done1: true, hasProgrammingError: false });
    if (!appStore.showAdvanced) appStore.closeRightDrawer();
    void (state.talvaneUpdateNeeded ? steps.uploadTalvaneStep() : steps.uploadDvlStep());
  }

  /** Back to the choice of a file. An instrument that came back during the upgrade has not been read yet. */
  async function resetPage(): Promise<void> {
    const wasRunning = state.hasStarted;
    reset();
    if (wasRunning) await refreshInstrument();
  }

  /** Returns to the previous firmware. */
  async function rebootStep(): Promise<void> {
    if (state.isResetting) return;
    run.abort(); // a step that takes too long gives way
    state.isResetting = true;
    const isBack = await withinRebootTime(() => createInstrumentCommands().reboot()).catch(() => undefined);
    if (!state.hasStarted) return; // the instrument was lost
    await refreshInstrument();
    reset();
    if (isBack) return;
    state.isResetError = true;
    state.resetError = 'Received an error while resetting the firmware.';
  }

  /** Goes on with the main firmware alone where that runs already, and back to the start otherwise. */
  function abortUpgrade(): void {
    const isMainDone = state.isTalvaneVerifyDone && (state.step === 4 || state.step === 5);
    if (isMainDone) {
      Object.assign(state, {
        isDvlProgramming: false,
        uploadDvlWasCanceled: true,
        step: 6,
        canConfirm: true,
      });
    } else {
      Object.assign(state, {
        isTalvaneProgramming: false,
        isDvlProgramming: false,
        showFileInfo: true,
        step: 1,
        hasStarted: false,
      });
    }
    Object.assign(state, { aborted: true, hasProgrammingError: true });
  }

  return {
    file,
    fileType,
    images,
    isPackageValid,
    isStarting: computed(() => waitingStart.value !== null),
    question,
    interruption,
    loadFile,
    startUpgrade,
    callOffStart,
    openPage,
    resetPage,
    rebootStep,
    abortUpgrade,
    verifyTalvaneStep: steps.verifyTalvaneStep,
    uploadDvlStep: steps.uploadDvlStep,
    verifyDvlStep: steps.verifyDvlStep,
    confirmStep: steps.confirmStep,
  };
});
