import type { FirmwarePageState } from '../app-store/page-defaults';

const RECONNECT = 'Connect to the instrument again';

/** What the loss of the link means for the upgrade that stood here, and what to do now. */
export function explainInterruption(state: Readonly<FirmwarePageState>): string {
  if (state.isResetting) {
    return `The instrument did not come back from its reboot. Cycle its power. ${RECONNECT} then.`;
  }
  if (state.isTalvaneFirmWareDone) {
    return (
      'The new firmware is confirmed, but the recorder and the settings may not have been reset. ' +
      `${RECONNECT}, and reset it to factory defaults on the tab "Reset".`
    );
  }
  if (state.isConfirming) {
    return (
      'The instrument runs the new firmware, but may not have confirmed it. Nothing was erased. ' +
      `Cycle its power. ${RECONNECT}, look at its firmware version, and repeat the upgrade if it is the previous one.`
    );
  }
  if (state.isDvlVerifying) {
    return (
      'The instrument may still be programming its DVL: keep it powered for 10 minutes. ' +
      `Then cycle its power to return to the previous firmware. ${RECONNECT}, and repeat the upgrade.`
    );
  }
  if (state.isTalvaneVerifying) {
    return (
      'The new firmware was not verified. Keep the instrument powered for another 2 minutes. ' +
      `Then cycle its power to return to the previous firmware. ${RECONNECT}, and repeat the upgrade.`
    );
  }
  if (state.isTalvaneVerifyDone || state.isTalvaneProgrammingError || state.isDvlProgrammingError) {
    return (
      'The new firmware is not confirmed. Cycle the power of the instrument to return to the previous one. ' +
      `${RECONNECT}, and repeat the upgrade.`
    );
  }
  return `The firmware of the instrument is unchanged. ${RECONNECT}, and repeat the upgrade.`;
}
