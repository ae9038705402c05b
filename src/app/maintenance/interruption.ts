import type { FirmwarePageState } from '../app-store/page-defaults';

/** What an upgrade has left behind on the instrument when it ended early. */
export type Interruption =
  | 'unchanged'
  /** The instrument was being restarted to return to its previous firmware. */
  | 'restarting'
  | 'writingTalvane'
  | 'writingDvl'
  /** The new firmware is on trial: the next restart returns to the previous firmware. */
  | 'notConfirmed'
  | 'perhapsConfirmed'
  /** The new firmware is confirmed, but the recorder and the settings might not have been reset. */
  | 'notReset';

/** What is known about an instrument whose upgrade has ended early. */
export interface UpgradeNote {
  interruption: Interruption;
  /** The main firmware before the upgrade. */
  previousVersion: string;
  /** The main firmware on trial. It equals `previousVersion` if the upgrade did not change it. */
  trialVersion: string;
  /** End of the time in which the instrument may still be writing its firmware, as a value of `performance.now()`. */
  waitEnd: number;
}

const MINUTE_MS = 60_000;
export const MAX_WAIT_MS = 10 * MINUTE_MS;
/** For this time, the instrument may still be writing its firmware. */
const waits: Partial<Record<Interruption, number>> = {
  writingTalvane: 2 * MINUTE_MS,
  writingDvl: MAX_WAIT_MS,
};
export const waitAfter = (interruption: Interruption): number => waits[interruption] ?? 0;

const RECONNECT = 'Connect to the instrument again';
const RETURN =
  'Turn the instrument off and on to return to the previous firmware. ' +
  `${RECONNECT} and repeat the upgrade.`;
const NOT_CONFIRMED = `The new firmware is not confirmed. ${RETURN}`;

const advice: Record<Interruption, string> = {
  unchanged: `The instrument's firmware has not changed. ${RECONNECT} and repeat the upgrade.`,
  restarting:
    'If the instrument does not respond after restarting, turn it off and on, then connect to it again.',
  writingTalvane:
    'The new firmware was not verified. Keep the instrument powered for another 2 minutes. ' +
    `Then turn it off and on to return to the previous firmware. ${RECONNECT} and repeat the upgrade.`,
  writingDvl:
    'The instrument may still be writing the DVL firmware. Keep it powered for 10 minutes. ' +
    `Then turn it off and on to return to the previous firmware. ${RECONNECT} and repeat the upgrade.`,
  notConfirmed: NOT_CONFIRMED,
  perhapsConfirmed:
    'The instrument is running the new firmware, but the firmware might not have been confirmed. Nothing was erased. ' +
    'Turn the instrument off and on, connect to it again and check its firmware version. If it is still the previous version, repeat the upgrade.',
  notReset:
    'The new firmware is confirmed, but the recorder might not have been erased and the settings might not have been reset. ' +
    `${RECONNECT} and reset it to factory defaults on the "Reset" tab.`,
};

const adviceAfterWait: Partial<Record<Interruption, string>> = {
  writingTalvane: `The new firmware was not verified. ${RETURN}`,
  writingDvl: NOT_CONFIRMED,
};

/** Explains an interruption, and what to do now. */
export const adviceAfter = (interruption: Interruption, isWaiting: boolean): string =>
  (isWaiting ? undefined : adviceAfterWait[interruption]) ?? advice[interruption];

/** Returns what an upgrade in this state would leave behind if it ended now. */
export function interruptionOf(state: Readonly<FirmwarePageState>): Interruption {
  if (state.isResetting) return 'restarting';
  switch (state.phase) {
    case 'start':
    case 'aborted':
    case 'talvaneUploading':
    case 'talvaneUploadFailed':
    case 'talvaneUploaded':
      return 'unchanged';
    case 'talvaneVerifying':
      return 'writingTalvane';
    case 'dvlReady':
    case 'dvlUploading':
    case 'dvlUploadFailed':
    case 'dvlUploaded':
      return state.talvaneUpdateNeeded ? 'notConfirmed' : 'unchanged';
    case 'dvlVerifying':
      return 'writingDvl';
    case 'talvaneVerifyFailed':
    case 'dvlVerifyFailed':
    case 'dvlCanceled':
    case 'verified':
    case 'confirmFailed':
      return 'notConfirmed';
    case 'confirming':
      return 'perhapsConfirmed';
    case 'restoring':
    case 'done':
      return 'notReset';
  }
}

/** Explains what a lost connection means for the upgrade in this state, and what to do now. */
export const explainInterruption = (state: Readonly<FirmwarePageState>): string =>
  adviceAfter(interruptionOf(state), true);
