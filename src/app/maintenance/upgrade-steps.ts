import { toRef, type Ref } from 'vue';
import { genericError, LogMap, reportFailure } from '../../core';
import {
  createInstrumentCommands,
  useInstrumentStore,
  type FirmwareUpgrade,
  type FirmwareVerifyResult,
} from '../../device';
import type { FirmwarePageState } from '../app-store/page-defaults';
import { runSteps } from './run-steps';
import { enterPhase } from './upgrade-phase';

const SLOW_DVL_MS = 420_000;
const SLOW_DVL =
  'Verifying takes more time than expected. Try to REBOOT instrument or press CANCEL, ' +
  'do a power cycle of the instrument and repeat firmware upgrade.';
const WRONG_VERSION =
  'After reboot, the instrument responded with a version number that does not match the submitted firmware file.';
const VERIFY_FAILED = 'Received an error while verifying the firmware.';

type Firmware = 'talvane' | 'dvl';

/** The differences between the main firmware and the DVL firmware. */
const firmwares = {
  talvane: {
    getImage: (upgrade: FirmwareUpgrade) => upgrade.talvaneFw,
    uploadProgress: 'talvaneProgress',
    upload: (upgrade: FirmwareUpgrade, progress: Ref<number>, signal: AbortSignal) =>
      upgrade.uploadTalvaneFw(progress, signal),
    uploadNotice: 'Error uploading Talvane firmware',
    uploadError: 'Got an error while uploading firmware. This will not affect current running firmware.',
    verify: (upgrade: FirmwareUpgrade) => upgrade.verifyTalvaneFw(),
    wrongVersion: `${WRONG_VERSION} See software log for details.`,
  },
  dvl: {
    getImage: (upgrade: FirmwareUpgrade) => upgrade.dvlFw,
    uploadProgress: 'dvlUploadProgress',
    upload: (upgrade: FirmwareUpgrade, progress: Ref<number>, signal: AbortSignal) =>
      upgrade.uploadDvlFw(progress, signal),
    uploadNotice: 'Error uploading DVL firmware',
    uploadError: 'Received an error while uploading DVL firmware.',
    verify: (upgrade: FirmwareUpgrade, progress: Ref<number>, signal: AbortSignal) =>
      upgrade.verifyDvlFw(progress, signal),
    wrongVersion: WRONG_VERSION,
  },
} as const;

interface Context {
  state: FirmwarePageState;
  /** Returns the loaded images and the operations with them. */
  getUpgrade(): FirmwareUpgrade | undefined;
  getSignal(): AbortSignal;
  /** Whether the upgrade ended while a step was running. The step must not change the state any more. */
  isOver(signal: AbortSignal): boolean;
  refreshInstrument(): Promise<void>;
}

/** The steps from the first upload to the confirmation. Each successful step starts the next one. */
export function createUpgradeSteps({ state, getUpgrade, getSignal, isOver, refreshInstrument }: Context) {
  async function uploadStep(firmware: Firmware): Promise<void> {
    const { getImage, uploadProgress, upload, uploadNotice, uploadError } = firmwares[firmware];
    const upgrade = getUpgrade();
    if (!upgrade || !getImage(upgrade)?.fileOk || state.phase === `${firmware}Uploading`) return;
    state[uploadProgress] = 0;
    enterPhase(state, `${firmware}Uploading`);
    const signal = getSignal(); // the first upload of an upgrade has just created it
    let isUploaded = false;
    try {
      isUploaded = await upload(upgrade, toRef(state, uploadProgress), signal);
    } catch (error) {
      await reportFailure(error, { code: LogMap.FIRMWARE_UPLOAD_FAILURE, message: uploadNotice });
    }
    if (isOver(signal)) return;
    if (!isUploaded) return enterPhase(state, `${firmware}UploadFailed`, uploadError);
    enterPhase(state, `${firmware}Uploaded`);
    await verifyStep(firmware);
  }

  async function verifyStep(firmware: Firmware): Promise<void> {
    const { verify, wrongVersion } = firmwares[firmware];
    const upgrade = getUpgrade();
    const signal = getSignal();
    if (!upgrade || state.phase !== `${firmware}Uploaded`) return;
    state.dvlUpdateProgress = 0;
    enterPhase(state, `${firmware}Verifying`);
    const slowNotice = setTimeout(() => {
      if (!signal.aborted && state.phase === 'dvlVerifying') enterPhase(state, 'dvlVerifying', SLOW_DVL);
    }, SLOW_DVL_MS);
    let result: FirmwareVerifyResult = 'FWFAIL';
    try {
      result = await verify(upgrade, toRef(state, 'dvlUpdateProgress'), signal);
    } catch (error) {
      await genericError(error, { code: LogMap.FIRMWARE_UPGRADE_FAILURE });
    }
    clearTimeout(slowNotice);
    if (isOver(signal)) return;
    if (result !== 'FWOK') {
      const error = result === 'FWFAIL' ? VERIFY_FAILED : wrongVersion;
      return enterPhase(state, `${firmware}VerifyFailed`, error);
    }
    const isDvlNext = firmware === 'talvane' && state.dvlUpdateNeeded;
    enterPhase(state, isDvlNext ? 'dvlReady' : 'verified');
    await (isDvlNext ? uploadStep('dvl') : confirmStep());
  }

  /** Deletes the recordings and settings of the previous firmware. Returns the names of what could not be reset. */
  function restoreFactoryState(): Promise<string[]> {
    const commands = createInstrumentCommands();
    const { runInQueue } = useInstrumentStore();
    return runSteps([
      ['recorder', commands.formatRecorder],
      ['configuration', () => runInQueue(commands.setConfigDefault)],
      ['compass calibration', () => runInQueue(commands.setMagnetometerDefault)],
      ['mission settings', () => runInQueue(commands.setMissionDefault)],
    ]);
  }

  async function confirmStep(): Promise<void> {
    const upgrade = getUpgrade();
    const signal = getSignal();
    if (!upgrade || (state.phase !== 'verified' && state.phase !== 'dvlCanceled')) return;
    enterPhase(state, 'confirming');
    const isConfirmed = await upgrade.confirmTalvaneFw(signal);
    // Before `isOver`: if the connection is lost, the advice depends on the confirmation.
    if (isConfirmed && !signal.aborted) enterPhase(state, 'restoring');
    if (isOver(signal)) return;
    if (isConfirmed) {
      const notReset = await restoreFactoryState();
      if (isOver(signal)) return;
      state.notReset = notReset.join(', ');
      enterPhase(state, 'done');
    } else enterPhase(state, 'confirmFailed', 'Received an error while confirming the firmware');
    await refreshInstrument();
  }

  return {
    uploadTalvaneStep: () => uploadStep('talvane'),
    verifyTalvaneStep: () => verifyStep('talvane'),
    uploadDvlStep: () => uploadStep('dvl'),
    verifyDvlStep: () => verifyStep('dvl'),
    confirmStep,
  };
}
