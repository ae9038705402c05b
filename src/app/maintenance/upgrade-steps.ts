import { toRef } from 'vue';
import { genericError, LogMap, reportFailure } from '../../core';
import { createInstrumentCommands, type FirmwareUpgrade, type FirmwareVerifyResult } from '../../device';
import type { FirmwarePageState } from '../app-store/page-defaults';
import { runSteps } from './run-steps';

const DVL_NOTICE_MS = 420_000;
const DVL_NOTICE =
  'Verifying takes more time than expected. Try to REBOOT instrument or press CANCEL, ' +
  'do a power cycle of the instrument and repeat firmware upgrade.';
const WRONG_VERSION =
  'After reboot, the instrument responded with a version number that does not match the submitted firmware file.';
const VERIFY_FAILED = 'Received an error while verifying the firmware.';

interface Context {
  state: FirmwarePageState;
  /** With the images. */
  getUpgrade(): FirmwareUpgrade | undefined;
  getSignal(): AbortSignal;
  /** Whether the upgrade has ended while a step ran: the step must not touch what comes after. */
  isOver(signal: AbortSignal): boolean;
  refreshInstrument(): Promise<void>;
}

/** The steps between the choice of the file and the end. Each begins the next, and stops where something fails. */
export function createUpgradeSteps({ state, getUpgrade, getSignal, isOver, refreshInstrument }: Context) {
  async function isUploaded(upload: () => Promise<boolean>, message: string): Promise<boolean> {
    try {
      return await upload();
    } catch (error) {
      await reportFailure(error, { code: LogMap.FIRMWARE_UPLOAD_FAILURE, message });
      return false;
    }
  }

  async function verified(verify: () => Promise<FirmwareVerifyResult>): Promise<FirmwareVerifyResult> {
    try {
      return await verify();
    } catch (error) {
      await genericError(error, { code: LogMap.FIRMWARE_UPGRADE_FAILURE });
      return 'FWFAIL';
    }
  }

  async function uploadTalvaneStep(): Promise<void> {
    const upgrade = getUpgrade();
    const signal = getSignal();
    if (!upgrade?.talvaneFw?.fileOk) return;
    Object.assign(state, {
      step: 2,
      canConfirm: false,
      isTalvaneProgramming: true,
      talvaneProgress: 0,
      isTalvaneProgrammingDone: false,
      isTalvaneVerifyDone: false,
      isTalvaneFirmWareDone: false,
      aborted: false,
      uploadTalvaneError: '',
    });
    const isDone = await isUploaded(
      () => upgrade.uploadTalvaneFw(toRef(state, 'talvaneProgress'), signal),
      'Error uploading Talvane firmware',
    );
    if (isOver(signal)) return;
    if (!isDone) {
      state.uploadTalvaneError =
        'Got an error while uploading firmware. This will not affect current running firmware.';
      state.hasProgrammingError = true;
      return;
    }
    Object.assign(state, {
      isTalvaneProgrammingDone: true,
      isTalvaneProgramming: false,
      done2: true,
      step: 3,
    });
    await verifyTalvaneStep();
  }

  async function verifyTalvaneStep(): Promise<void> {
    const upgrade = getUpgrade();
    const signal = getSignal();
    if (!state.isTalvaneProgrammingDone || state.isTalvaneVerifying) return;
    Object.assign(state, {
      isTalvaneVerifyDone: false,
      isTalvaneFirmWareDone: false,
      verifyTalvaneError: '',
      isTalvaneVerifying: true,
    });
    const result = upgrade ? await verified(upgrade.verifyTalvaneFw) : 'FWFAIL';
    if (isOver(signal)) return;
    state.isTalvaneVerifying = false;
    if (result !== 'FWOK') {
      state.isTalvaneProgrammingError = true;
      state.hasProgrammingError = true;
      state.verifyTalvaneError =
        result === 'FWFAIL' ? VERIFY_FAILED : `${WRONG_VERSION} See software log for details.`;
      return;
    }
    Object.assign(state, {
      isTalvaneVerifyDone: true,
      canConfirm: true,
      done3: true,
      step: state.dvlUpdateNeeded ? 4 : 6,
    });
    await (state.dvlUpdateNeeded ? uploadDvlStep() : confirmStep());
  }

  async function uploadDvlStep(): Promise<void> {
    const upgrade = getUpgrade();
    const signal = getSignal();
    if (!upgrade?.dvlFw?.fileOk || state.isDvlProgramming) return;
    Object.assign(state, {
      step: 4,
      canConfirm: false,
      isDvlProgramming: true,
      dvlUploadProgress: 0,
      isDvlProgrammingDone: false,
      aborted: false,
      uploadDvlError: '',
    });
    const isDone = await isUploaded(
      () => upgrade.uploadDvlFw(toRef(state, 'dvlUploadProgress'), signal),
      'Error uploading DVL firmware',
    );
    if (isOver(signal)) return;
    if (!isDone) {
      state.uploadDvlError = 'Received an error while uploading DVL firmware.';
      state.hasProgrammingError = true;
      return;
    }
    Object.assign(state, { isDvlProgrammingDone: true, isDvlProgramming: false, done4: true, step: 5 });
    await verifyDvlStep();
  }

  async function verifyDvlStep(): Promise<void> {
    const upgrade = getUpgrade();
    const signal = getSignal();
    if (!state.isDvlProgrammingDone || state.isDvlVerifying) return;
    Object.assign(state, {
      isDvlVerifyDone: false,
      verifyDvlError: '',
      isDvlProgramming: true,
      isDvlVerifying: true,
      dvlUpdateProgress: 0,
    });
    const notice = setTimeout(() => {
      if (!signal.aborted) state.verifyDvlError = DVL_NOTICE;
    }, DVL_NOTICE_MS);
    const result = upgrade
      ? await verified(() => upgrade.verifyDvlFw(toRef(state, 'dvlUpdateProgress'), signal))
      : 'FWFAIL';
    clearTimeout(notice);
    if (isOver(signal)) return;
    Object.assign(state, { isDvlProgramming: false, isDvlVerifying: false });
    if (result !== 'FWOK') {
      state.isDvlProgrammingError = true;
      state.hasProgrammingError = true;
      state.verifyDvlError = result === 'FWFAIL' ? VERIFY_FAILED : WRONG_VERSION;
      return;
    }
    Object.assign(state, {
      verifyDvlError: '',
      isDvlVerifyDone: true,
      canConfirm: true,
      done5: true,
      step: 6,
    });
    await confirmStep();
  }

  /** Everything that was set or recorded under the previous firmware goes, once the new one is there to stay. */
  function restoreFactoryState(): Promise<string[]> {
    const commands = createInstrumentCommands();
    return runSteps([
      ['recorder', commands.formatRecorder],
      ['configuration', commands.setConfigDefault],
      ['compass calibration', commands.setMagnetometerDefault],
      ['mission settings', commands.setMissionDefault],
    ]);
  }

  async function confirmStep(): Promise<void> {
    const upgrade = getUpgrade();
    const signal = getSignal();
    if (!state.canConfirm || state.isConfirming || !upgrade) return;
    Object.assign(state, {
      isTalvaneFirmWareDone: false,
      isConfirmError: false,
      confirmError: '',
      isConfirming: true,
    });
    const isConfirmed = await upgrade.confirmTalvaneFw();
    if (!signal.aborted) state.isTalvaneFirmWareDone = isConfirmed;
    if (isOver(signal)) return;
    if (isConfirmed) {
      const notReset = await restoreFactoryState();
      if (isOver(signal)) return;
      Object.assign(state, {
        notReset: notReset.join(', '),
        isConfirming: false,
        isFirmWareDone: true,
        done6: true,
        hasStarted: false,
        step: 7,
        done7: true,
      });
    } else {
      Object.assign(state, {
        isConfirming: false,
        isConfirmError: true,
        confirmError: 'Received an error while confirming the firmware',
        hasProgrammingError: true,
        canConfirm: false,
      });
    }
    await refreshInstrument();
  }

  return { uploadTalvaneStep, verifyTalvaneStep, uploadDvlStep, verifyDvlStep, confirmStep };
}
