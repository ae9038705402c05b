/*
 * Turns the state of a firmware upgrade into the content of each step. Every step has a function
 * that looks at the phase and returns plain data, with a fallback for phases that it doesn't name.
 * Buttons carry the name of an action instead of a handler, so nothing here runs an action or
 * changes the state. The list at the end ties the functions to their numbers, titles and the flags
 * that make them necessary.
 */
import type { FirmwarePageState } from '../../../app';

type StepAction =
  | 'resetPage'
  | 'rebootStep'
  | 'abortUpgrade'
  | 'verifyTalvaneStep'
  | 'uploadDvlStep'
  | 'verifyDvlStep'
  | 'confirmStep';

interface StepButton {
  label: string;
  action: StepAction;
  isBusy?: boolean;
}

/** The content of a step, from top to bottom. */
export interface StepView {
  /**
   * `value` is a fraction from 0 to 1, and `label` is the same value as a percentage.
   */
  progress?: { value: number; label: string };
  /**
   * Absent while the step waits for the user or shows only its progress.
   */
  sign?: 'done' | 'failed' | 'busy';
  texts: string[];
  warning?: string;
  buttons?: StepButton[];
}

interface Situation {
  state: Readonly<FirmwarePageState>;
  showDeveloper: boolean;
}

const NOT_CONFIRMED =
  'Firmware is not confirmed. The previous firmware version will be used after a power cycle or REBOOT command.';

/**
 * Shared by several views, so a variant must be a copy, as in `verifyDvl`.
 */
const cancel: StepButton = { label: 'Cancel', action: 'resetPage' };
/**
 * A function, unlike `cancel`, because the busy mark depends on the current state.
 */
const reboot = ({ isResetting }: Readonly<FirmwarePageState>): StepButton => ({
  label: 'reboot',
  action: 'rebootStep',
  isBusy: isResetting,
});
/**
 * Returns a list so that callers can spread it: for other users it adds nothing.
 */
const abort = (showDeveloper: boolean): StepButton[] =>
  showDeveloper ? [{ label: 'Abort', action: 'abortUpgrade' }] : [];

/**
 * 0.1234 becomes "12.34%".
 */
const uploadProgress = (value: number) => ({ value, label: `${(value * 100).toFixed(2)}%` });

function uploadTalvane({ state }: Situation): StepView {
  // Without this flag there is no progress, not even a bar at 0, and this also holds for a failed
  // upload.
  const progress = state.isTalvaneProgramming ? uploadProgress(state.talvaneProgress) : undefined;
  if (state.phase === 'talvaneUploadFailed') {
    return { progress, sign: 'failed', texts: [state.uploadTalvaneError], buttons: [cancel] };
  }
  return { progress, texts: ['Uploading the firmware to the instrument'] };
}

function verifyTalvane({ state, showDeveloper }: Situation): StepView {
  switch (state.phase) {
    case 'talvaneUploaded':
      return {
        texts: [
          'The new Talvane firmware is uploaded, but the instrument is not running it.',
          'Press verify to reboot and test the new firmware.',
          'If the reboot fails, you can do a power cycle to revert to the previous firmware.',
        ],
        buttons: [...abort(showDeveloper), { label: 'verify', action: 'verifyTalvaneStep' }],
      };
    // No buttons are offered while the instrument verifies and reboots.
    case 'talvaneVerifying':
      return {
        sign: 'busy',
        texts: [
          'The Talvane instrument is now verifying the new firmware file.',
          'If the firmware is verified it will reboot the instrument with the new firmware.',
          'This step takes approximately one minute to complete.',
        ],
      };
    case 'talvaneVerifyFailed': {
      const cause = `The new firmware did not boot correctly. Cause: ${state.verifyTalvaneError}`;
      return { sign: 'failed', texts: [cause, NOT_CONFIRMED], buttons: [reboot(state)] };
    }
    default:
      // Later phases also end up here, so the flag decides: with `dvlUploadFailed` and the flag
      // set, this step still shows that it is done.
      if (state.isTalvaneVerifyDone) return { sign: 'done', texts: ['The firmware file is verified.'] };
      return {
        texts: ['The firmware verification process did not complete. Please contact Korvel support.'],
        buttons: [{ label: 'Try again', action: 'resetPage' }],
      };
  }
}

function uploadDvl({ state, showDeveloper }: Situation): StepView {
  switch (state.phase) {
    case 'dvlUploading':
      return {
        progress: uploadProgress(state.dvlUploadProgress),
        texts: ['Uploading DVL firmware to the instrument'],
      };
    case 'dvlUploadFailed': {
      // The main firmware is then verified but not confirmed, so a reboot brings back the previous
      // version. Without it there is nothing to revert, and only Cancel is offered.
      const isMainOnTrial = state.isTalvaneVerifyDone;
      return {
        progress: uploadProgress(state.dvlUploadProgress),
        sign: 'failed',
        texts: [state.uploadDvlError, ...(isMainOnTrial ? [NOT_CONFIRMED] : [])],
        buttons: [cancel, ...(isMainOnTrial ? [reboot(state)] : [])],
      };
    }
    // Includes `dvlReady`, in which the upload waits for the user.
    default:
      return {
        texts: ['Upload DVL firmware to the instrument.'],
        buttons: [...abort(showDeveloper), { label: 'Continue', action: 'uploadDvlStep' }],
      };
  }
}

function verifyDvl({ state, showDeveloper }: Situation): StepView {
  switch (state.phase) {
    case 'dvlUploaded':
      return {
        texts: [
          'The new DVL firmware is uploaded, but the instrument is currently running the previous version and will ' +
            'do so until a power cycle or reboot.',
          'Press verify to test the new firmware. Verification takes approximately 1 minute on a TCP connection and ' +
            '3 minutes on a UART connection.',
          'If the verification fails, you can do a power cycle to revert to the previous firmware version.',
        ],
        buttons: [...abort(showDeveloper), { label: 'verify', action: 'verifyDvlStep' }],
      };
    case 'dvlVerifying': {
      // `verifyDvlError` has two roles: during this phase it is a notice that unlocks the buttons,
      // and in `dvlVerifyFailed` it is the cause of the failure.
      const { dvlUpdateProgress: value, verifyDvlError: slowNotice } = state;
      // Whole percentages here, unlike the uploads: 0.456 becomes "46%".
      return {
        progress: { value, label: `${Math.round(value * 100)}%` },
        texts: [
          'The instrument is now verifying the new DVL firmware file',
          ...(slowNotice ? [slowNotice] : []),
        ],
        buttons: slowNotice ? [{ ...cancel, label: 'cancel' }, reboot(state)] : [],
      };
    }
    // While the reset runs, `isResetting` both adds the request to wait and marks the reboot
    // button as busy.
    case 'dvlVerifyFailed':
      return {
        sign: 'failed',
        texts: [
          state.verifyDvlError,
          'The new DVL firmware did not boot correctly, and is not confirmed.',
          'The previous firmware will be used after a power cycle or REBOOT command.',
          ...(state.isResetting ? ['It takes approximately 1 minute to reset. Please wait...'] : []),
        ],
        buttons: [reboot(state)],
      };
    default:
      if (state.isDvlVerifyDone) return { sign: 'done', texts: ['The Talvane firmware is verified.'] };
      return { texts: ['The verification step will not start before all previous steps are completed.'] };
  }
}

function confirm({ state }: Situation): StepView {
  const confirmButton: StepButton = { label: 'confirm', action: 'confirmStep' };
  // Shared by the question and the `confirming` phase, so these texts stay in place when the user
  // confirms and only the rest changes.
  const running = [
    'The instrument has verified and booted the new firmware.',
    'The new firmware is running, but it is not set as the primary firmware.',
  ];
  const warning = 'Warning: This action cannot be aborted.';
  switch (state.phase) {
    // The main firmware can be confirmed without the DVL firmware, so both ways out are offered.
    case 'dvlCanceled':
      return {
        texts: [
          'The Talvane firmware has been verified, but the DVL firmware upload was aborted.',
          'To confirm the firmware upgrade click CONFIRM.',
          'Click REBOOT or cycle power to restore the previous firmware version.',
        ],
        buttons: [confirmButton, reboot(state)],
      };
    // Without buttons, in keeping with the warning that the action can't be aborted.
    case 'confirming':
      return { sign: 'busy', texts: [...running, 'The new firmware is being confirmed.'], warning };
    // There is no confirm button here: the user either resets the page to repeat the upgrade or
    // reboots to the previous version.
    case 'confirmFailed':
      return {
        sign: 'failed',
        texts: [
          'The firmware upgrade did not succeed. Try a REBOOT or cycle power to restore the previous firmware version.',
          'The new firmware did not respond to the FWCONFIRM command. Try to REBOOT instrument or cycle power on off, ' +
            'press the CANCEL button and then repeat firmware upgrade.',
          state.confirmError,
        ],
        buttons: [cancel, reboot(state)],
      };
    // Follows a successful confirmation, so neither a way back nor the warning is shown any more.
    case 'restoring':
      return {
        sign: 'busy',
        texts: [
          'The new firmware is confirmed.',
          'The instrument is now erasing its recorder and resetting its settings. This may take several minutes.',
        ],
      };
    // The question itself, shown in each phase without a case above. It is the only content of
    // this step with both the warning and buttons.
    default:
      return {
        texts: [
          ...running,
          'To revert to the previous firmware version, press REBOOT',
          'or press CONFIRM to continue.',
        ],
        warning,
        buttons: [reboot(state), confirmButton],
      };
  }
}

function finish({ state }: Situation): StepView {
  // In any other phase the step has neither a sign nor a button.
  if (state.phase !== 'done') {
    return {
      texts: [
        'The firmware upgrade completed, but an unexpected error occurred. Please report to Korvel support.',
      ],
    };
  }
  // The upgrade counts as done even if some settings could not be reset. `notReset` then names
  // them in the warning, and an empty value leaves the warning out.
  return {
    sign: 'done',
    texts: ['Your instrument was successfully upgraded!'],
    warning: state.notReset
      ? `The following could not be reset: ${state.notReset}. Reset the instrument to factory defaults on the "Reset" tab.`
      : undefined,
    buttons: [{ label: 'OK', action: 'resetPage' }],
  };
}

interface Step {
  /** Position among all steps, from 1. */
  number: number;
  /**
   * Not unique, since two steps are called "Verify", so a step must be identified by its number.
   */
  title: string;
  /** The flag that adds this step; undefined if the step is always shown. */
  neededFor?: 'talvaneUpdateNeeded' | 'dvlUpdateNeeded';
  /**
   * Must work for every phase, not only for those of its own step.
   */
  view(situation: Situation): StepView;
}

/** The steps that follow the choice of a file. */
export const steps: readonly Step[] = [
  { number: 2, title: 'Talvane', neededFor: 'talvaneUpdateNeeded', view: uploadTalvane },
  { number: 3, title: 'Verify', neededFor: 'talvaneUpdateNeeded', view: verifyTalvane },
  { number: 4, title: 'DVL', neededFor: 'dvlUpdateNeeded', view: uploadDvl },
  { number: 5, title: 'Verify', neededFor: 'dvlUpdateNeeded', view: verifyDvl },
  { number: 6, title: 'Confirm', view: confirm },
  { number: 7, title: 'Done', view: finish },
];
