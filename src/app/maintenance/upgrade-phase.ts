import type { FirmwarePageState, UpgradePhase } from '../app-store/page-defaults';

/** The step of the firmware page that shows each phase. */
const stepOfPhase: Record<UpgradePhase, number> = {
  start: 1,
  aborted: 1,
  talvaneUploading: 2,
  talvaneUploadFailed: 2,
  talvaneUploaded: 3,
  talvaneVerifying: 3,
  talvaneVerifyFailed: 3,
  dvlReady: 4,
  dvlUploading: 4,
  dvlUploadFailed: 4,
  dvlUploaded: 5,
  dvlVerifying: 5,
  dvlVerifyFailed: 5,
  dvlCanceled: 6,
  verified: 6,
  confirming: 6,
  confirmFailed: 6,
  restoring: 6,
  done: 7,
};

/**
 * Moves an upgrade to a phase, and writes every flag that follows from the phase.
 * @param error shown with the phase, if an upload, a verification or the confirmation failed or is slow
 */
export function enterPhase(state: FirmwarePageState, phase: UpgradePhase, error = ''): void {
  const step = stepOfPhase[phase];
  const isIn = (...phases: UpgradePhase[]) => phases.includes(phase);
  const errorIn = (...phases: UpgradePhase[]) => (isIn(...phases) ? error : '');
  const uploadDvlWasCanceled = isIn('dvlCanceled') || (step > 5 && state.uploadDvlWasCanceled);
  const hasTalvane = state.talvaneUpdateNeeded;
  const hasDvl = state.dvlUpdateNeeded && !uploadDvlWasCanceled;

  Object.assign(state, {
    phase,
    step,
    done1: step > 1,
    done2: hasTalvane && step > 2,
    done3: hasTalvane && step > 3,
    done4: hasDvl && step > 4,
    done5: hasDvl && step > 5,
    done6: step > 6,
    done7: step > 6,
    hasProgrammingError: phase.endsWith('Failed') || isIn('aborted', 'dvlCanceled'),
    isFirmWareDone: isIn('done'),

    isTalvaneProgramming: isIn('talvaneUploading', 'talvaneUploadFailed'),
    isTalvaneProgrammingDone: hasTalvane && step > 2,
    isTalvaneProgrammingError: isIn('talvaneVerifyFailed'),
    isTalvaneVerifying: isIn('talvaneVerifying'),
    isTalvaneVerifyDone: hasTalvane && step > 3,
    isTalvaneFirmWareDone: isIn('restoring', 'done'),
    uploadTalvaneError: errorIn('talvaneUploadFailed'),
    verifyTalvaneError: errorIn('talvaneVerifyFailed'),

    isDvlProgramming: isIn('dvlUploading', 'dvlUploadFailed', 'dvlVerifying'),
    isDvlProgrammingDone: hasDvl && step > 4,
    isDvlProgrammingError: isIn('dvlVerifyFailed'),
    isDvlVerifying: isIn('dvlVerifying'),
    isDvlVerifyDone: hasDvl && step > 5,
    uploadDvlWasCanceled,
    uploadDvlError: errorIn('dvlUploadFailed'),
    verifyDvlError: errorIn('dvlVerifying', 'dvlVerifyFailed'),

    canConfirm: step > 5 && !isIn('confirmFailed'),
    isConfirming: isIn('confirming', 'restoring'),
    isConfirmError: isIn('confirmFailed'),
    confirmError: errorIn('confirmFailed'),
    aborted: isIn('aborted', 'dvlCanceled'),
    hasStarted: step > 1 && step < 7, // last, because watchers of this flag read the others immediately
  } satisfies Partial<FirmwarePageState>);
}
