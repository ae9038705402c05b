import type { FirmwarePageState } from '../app-store/page-defaults';

const RECONNECT = 'Connect to the instrument again';

/** What the loss of the link means for the upgrade that stood here, and what to do now. */
export function explainInterruption(state: Readonly<FirmwarePageState>): string {
  if (state.isResetting) {
    return 'If the instrument does not respond after restarting, cycle its power, then connect to it again.';
  }
  if (state.isTalvaneFirmWareDone) {
    return (
      'The new firmware is confirmed, but the recorder might not have been erased and the settings might not have been reset. ' +
      `${RECONNECT} and reset it to factory defaults on the "Reset" tab.`
    );
  }
  if (state.isConfirming) {
    return (
      'The instrument is running the new firmware, but the firmware might not have been confirmed. Nothing was erased. ' +
      'Cycle its power, connect to it again and check its firmware version. If it is still the previous version, repeat the upgrade.'
    );
  }
  if (state.isDvlVerifying) {
    return (
      'The instrument may still be writing the DVL firmware. Keep it powered for 10 minutes. ' +
      `Then cycle its power to return to the previous firmware. ${RECONNECT} and repeat the upgrade.`
    );
  }
  if (state.isTalvaneVerifying) {
    return (
      'The new firmware was not verified. Keep the instrument powered for another 2 minutes. ' +
      `Then cycle its power to return to the previous firmware. ${RECONNECT} and repeat the upgrade.`
    );
  }
  if (state.isTalvaneVerifyDone || state.isTalvaneProgrammingError || state.isDvlProgrammingError) {
    return (
      'The new firmware is not confirmed. Cycle the power of the instrument to return to the previous firmware. ' +
      `${RECONNECT} and repeat the upgrade.`
    );
  }
  return `The instrument's firmware has not changed. ${RECONNECT} and repeat the upgrade.`;
}
