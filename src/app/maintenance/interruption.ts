import type { FirmwarePageState } from '../app-store/page-defaults';

const RECONNECT = 'Connect to the instrument again';
const UNCHANGED = `The instrument's firmware has not changed. ${RECONNECT} and repeat the upgrade.`;
const NOT_CONFIRMED =
  'The new firmware is not confirmed. Cycle the power of the instrument to return to the previous firmware. ' +
  `${RECONNECT} and repeat the upgrade.`;

/** Explains what a lost connection means for the upgrade in this state, and what to do now. */
export function explainInterruption(state: Readonly<FirmwarePageState>): string {
  if (state.isResetting) {
    return 'If the instrument does not respond after restarting, cycle its power, then connect to it again.';
  }
  switch (state.phase) {
    case 'start':
    case 'aborted':
    case 'talvaneUploading':
    case 'talvaneUploadFailed':
    case 'talvaneUploaded':
      return UNCHANGED;
    case 'talvaneVerifying':
      return (
        'The new firmware was not verified. Keep the instrument powered for another 2 minutes. ' +
        `Then cycle its power to return to the previous firmware. ${RECONNECT} and repeat the upgrade.`
      );
    case 'dvlReady':
    case 'dvlUploading':
    case 'dvlUploadFailed':
    case 'dvlUploaded':
      return state.talvaneUpdateNeeded ? NOT_CONFIRMED : UNCHANGED;
    case 'dvlVerifying':
      return (
        'The instrument may still be writing the DVL firmware. Keep it powered for 10 minutes. ' +
        `Then cycle its power to return to the previous firmware. ${RECONNECT} and repeat the upgrade.`
      );
    case 'talvaneVerifyFailed':
    case 'dvlVerifyFailed':
    case 'dvlCanceled':
    case 'verified':
    case 'confirmFailed':
      return NOT_CONFIRMED;
    case 'confirming':
      return (
        'The instrument is running the new firmware, but the firmware might not have been confirmed. Nothing was erased. ' +
        'Cycle its power, connect to it again and check its firmware version. If it is still the previous version, repeat the upgrade.'
      );
    case 'restoring':
    case 'done':
      return (
        'The new firmware is confirmed, but the recorder might not have been erased and the settings might not have been reset. ' +
        `${RECONNECT} and reset it to factory defaults on the "Reset" tab.`
      );
  }
}
