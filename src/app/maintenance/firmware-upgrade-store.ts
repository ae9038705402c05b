import { defineStore } from 'pinia';
import { computed, shallowRef, watch } from 'vue';
import { errorText, explainFileError, LogMap, reportFailure } from '../../core';
import {
  createFirmwareUpgrade,
  createInstrumentCommands,
  useConnectionStore,
  useInstrumentStore,
  versionsOf,
  withinRebootTime,
  type FirmwareFileType,
  type FirmwareImage,
  type FirmwareUpgrade,
} from '../../device';
import { useAppStore } from '../app-store/app-store';
import { interruptionOf, waitAfter, type UpgradeNote } from './interruption';
import { measurementBlocker } from '../work/running-work';
import { useUpgradeAdviceStore } from './upgrade-advice-store';
import { noteAfterUpgrade } from './upgrade-note';
import { enterPhase } from './upgrade-phase';
import { createUpgradeSteps } from './upgrade-steps';

/** Explains why a firmware file cannot be used. The loader wraps the error that has the reason. */
function explainBadFile(error: unknown): string {
  const cause = error instanceof Error && error.cause ? error.cause : error;
  return explainFileError(cause) ?? `${errorText(cause)}. Choose another file.`;
}

/** A renamed file has the wrong version, so the instrument's answer takes precedence. */
const versionOnTrial = (previous: string, running: string, image?: FirmwareImage): string =>
  running === previous ? (image?.version ?? previous) : running;

/**
 * The firmware upgrade, from choosing the file to confirming the firmware. The page is destroyed and created again
 * while the instrument reboots, so the upgrade's state is here and in the application store's `firmwarePageState`.
 */
export const useFirmwareUpgradeStore = defineStore('firmwareUpgradeStore', () => {
  const appStore = useAppStore();
  const instrumentStore = useInstrumentStore();
  const adviceStore = useUpgradeAdviceStore();
  const state = appStore.firmwarePageState;

  const file = shallowRef<File | null>(null);
  const fileType = shallowRef<FirmwareFileType>('zip');
  /** Contains the images of the file that was loaded last. */
  const upgrade = shallowRef<FirmwareUpgrade>();
  const images = computed(() => ({ talvane: upgrade.value?.talvaneFw, dvl: upgrade.value?.dvlFw }));
  const isPackageValid = computed(() => {
    const loaded = Object.values(images.value).filter((image) => image !== undefined);
    return loaded.length > 0 && loaded.every(({ fileOk }) => fileOk);
  });

  /** Identifies the start that is waiting for the list of recordings. */
  const waitingStart = shallowRef<symbol | null>(null);
  /** Asks the user whether to download the recordings first. `fileCount` is null if their list could not be read. */
  const question = shallowRef<{ fileCount: number | null } | null>(null);

  let run = new AbortController();
  watch(
    () => state.hasStarted,
    (hasStarted) => {
      instrumentStore.isUpdatingFw = hasStarted;
      if (hasStarted) run = new AbortController();
      else run.abort();
      if (state.phase === 'done') adviceStore.setNote(upgraded.serialNumber);
    },
    { flush: 'sync' },
  );
  watch(
    () => instrumentStore.isUpdatingFw,
    (isUpdating) => {
      if (!isUpdating && state.hasStarted) interrupt(); // the connection was lost, or leads to a different instrument
    },
    { flush: 'sync' },
  );
  watch(
    useConnectionStore().device.state.unexpectedRestarts,
    () => {
      if (state.hasStarted && !state.isTalvaneFirmWareDone) void endAfterRestart();
    },
    { flush: 'sync' },
  );
  watch(
    () => appStore.showAdvanced,
    (isAdvanced) => {
      if (isAdvanced || fileType.value === 'zip') return loadFile();
      fileType.value = 'zip'; // the choice of the file type is now hidden
      if (!state.hasStarted) reset();
    },
  );

  /** The instrument that is being upgraded, as it was before the upgrade. */
  let upgraded = {
    serialNumber: NaN,
    version: '',
    dvlVersion: '',
    note: undefined as UpgradeNote | undefined,
  };
  /** When the instrument began to write firmware, as a value of `performance.now()`. */
  let writingSince = 0;

  /** Notes what the upgrade would leave behind if it ended now: the page can end at any time. */
  function keepNote(): void {
    const interruption = interruptionOf(state);
    const { serialNumber, version: previousVersion, dvlVersion: previousDvlVersion } = upgraded;
    const { talvane, dvl } = images.value;
    const { fwVersion } = instrumentStore;
    const running = fwVersion ? versionsOf(fwVersion) : upgraded;
    const note: UpgradeNote = {
      interruption,
      previousVersion,
      trialVersion: state.talvaneUpdateNeeded
        ? versionOnTrial(previousVersion, running.version, talvane)
        : previousVersion,
      previousDvlVersion,
      trialDvlVersion: state.dvlUpdateNeeded
        ? versionOnTrial(previousDvlVersion, running.dvlVersion, dvl)
        : previousDvlVersion,
      waitEnd: writingSince + waitAfter(interruption),
    };
    adviceStore.setNote(serialNumber, noteAfterUpgrade(note, upgraded.note));
  }
  watch(
    () => state.phase,
    (phase) => {
      if (phase.endsWith('Verifying')) writingSince = performance.now();
    },
    { flush: 'sync' },
  );
  watch(
    () => [state.hasStarted, state.phase, interruptionOf(state)],
    () => {
      if (state.hasStarted) keepNote();
    },
  );

  watch(
    () => instrumentStore.instrument,
    (instrument) => {
      if (instrument && !state.hasStarted) reset(); // the loaded file was meant for the previous instrument
    },
  );

  function reset(): void {
    appStore.resetFirmwarePageState();
    file.value = null;
    upgrade.value = undefined;
    callOffStart();
  }

  /** Prevents a waiting start from beginning the upgrade after the user has canceled it or left the page. */
  function callOffStart(): void {
    waitingStart.value = null;
    question.value = null;
  }

  /** Prepares the page for a new upgrade, unless an upgrade is running. */
  function openPage(): void {
    if (state.step !== 1 || state.hasStarted) return;
    fileType.value = 'zip';
    reset();
  }

  /** Ends a running upgrade, and leaves advice about what remains to be done. */
  function interrupt(): void {
    keepNote();
    reset();
  }

  /** Before the new firmware is confirmed, a restart brings the previous firmware back. */
  async function endAfterRestart(): Promise<void> {
    run.abort();
    const isSame = await instrumentStore.requireSameInstrument({ mustAnswer: true }).catch(() => false);
    if (!state.hasStarted) return; // a different instrument has started, which has ended the upgrade
    interrupt();
    if (isSame) adviceStore.noteFinding('restart');
    state.isResetError = true;
    state.resetError =
      'The firmware upgrade was interrupted, because the instrument has restarted. ' +
      'Until new firmware is confirmed, a restart brings the previous firmware back.';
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
      if (picked !== file.value || state.hasStarted) return; // the user has chosen another file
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

  /** Asks the user first if there are recordings on the instrument, or if their list cannot be read. */
  async function startUpgrade({ checkFiles = true } = {}): Promise<void> {
    question.value = null;
    if (!upgrade.value || waitingStart.value || state.hasStarted) return;
    const thisStart = (waitingStart.value = Symbol('start'));
    try {
      await instrumentStore.requireSameInstrument();
      const { hasFiles, count } = checkFiles
        ? await upgrade.value.instrumentHasFiles()
        : { hasFiles: false, count: 0 };
      if (waitingStart.value !== thisStart) return;
      if (hasFiles !== false) question.value = { fileCount: hasFiles ? count : null };
      else beginUpgrade();
    } catch {
      // the connection was lost, or a different instrument is connected: the user has been notified
    } finally {
      if (waitingStart.value === thisStart) waitingStart.value = null;
    }
  }

  function beginUpgrade(): void {
    // A measurement or other work may have started while the user was being asked.
    const { instrument, isStreaming } = instrumentStore;
    if (!upgrade.value || !instrument || isStreaming || measurementBlocker()) return;
    const { serialNumber = NaN } = instrument.id;
    upgraded = { serialNumber, ...versionsOf(instrument.fwVersion), note: adviceStore.notes[serialNumber] };
    if (!appStore.showAdvanced) appStore.closeRightDrawer();
    void (state.talvaneUpdateNeeded ? steps.uploadTalvaneStep() : steps.uploadDvlStep());
  }

  /** Returns to the choice of a file. An instrument that rebooted during the upgrade has not been read yet. */
  async function resetPage(): Promise<void> {
    if (!state.hasStarted) return reset();
    interrupt();
    await refreshInstrument();
  }

  /** Returns to the previous firmware. */
  async function rebootStep(): Promise<void> {
    if (state.isResetting) return;
    run.abort(); // the user can reboot while a slow step is still running
    state.isResetting = true;
    const isBack = await withinRebootTime(() => createInstrumentCommands().reboot()).catch(() => undefined);
    if (!state.hasStarted) return; // the connection was lost
    await refreshInstrument();
    if (isBack) return reset();
    state.isResetting = false;
    interrupt();
    state.isResetError = true;
    state.resetError = 'Received an error while resetting the firmware.';
  }

  /** Lets the user confirm the main firmware alone if the instrument already runs it. Otherwise returns to the start. */
  function abortUpgrade(): void {
    const isMainVerified = state.isTalvaneVerifyDone && (state.step === 4 || state.step === 5);
    enterPhase(state, isMainVerified ? 'dvlCanceled' : 'aborted');
  }

  return {
    file,
    fileType,
    images,
    isPackageValid,
    isStarting: computed(() => waitingStart.value !== null),
    question,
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
