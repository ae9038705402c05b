import type { FirmwarePageState } from '../app-store/page-defaults';

/** What an upgrade has left behind on the instrument when it ended early. */
export type Interruption =
  | 'unchanged'
  /** The instrument was being restarted to return to its previous firmware. */
  | 'restarting'
  | 'writingTalvane'
  | 'writingDvl'
  /** The same as `writingDvl`, but the page has already advised the user to restart the instrument. */
  | 'slowDvl'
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
  /** The same for the firmware of the DVL. */
  previousDvlVersion?: string;
  trialDvlVersion?: string;
  /** End of the time in which the instrument may still be writing its firmware, as a value of `performance.now()`. */
  waitEnd: number;
}

const MINUTE_MS = 60_000;
/** How long the instrument may be writing its firmware, from the command that starts it. */
const waits: Partial<Record<Interruption, number>> = {
  writingTalvane: 2 * MINUTE_MS,
  writingDvl: 10 * MINUTE_MS,
  slowDvl: 10 * MINUTE_MS,
};
export const waitAfter = (interruption: Interruption): number => waits[interruption] ?? 0;

/** Returns for how many minutes the instrument must stay powered: 0 once the page has advised a restart. */
export function minutesToWait({ interruption, waitEnd }: UpgradeNote, now: number): number {
  return interruption === 'slowDvl' ? 0 : Math.ceil(Math.max(waitEnd - now, 0) / MINUTE_MS);
}

const keepPowered = (minutes: number) => `Keep it powered for ${minutes} minute${minutes === 1 ? '' : 's'}.`;

const MAY_BE_WRITING = 'The instrument may still be writing its firmware.';

const TO_RETURN = 'off and on to return to the previous firmware.';
const RECONNECT = 'Connect to the instrument again';
const REPEAT = `${RECONNECT} and repeat the upgrade.`;
const NOT_VERIFIED = 'The new firmware was not verified.';
const NOT_CONFIRMED = `The new firmware is not confirmed. Turn the instrument ${TO_RETURN} ${REPEAT}`;

const advice: Record<Interruption, string> = {
  unchanged: `The instrument's firmware has not changed. ${REPEAT}`,
  restarting:
    'If the instrument does not respond after restarting, turn it off and on, then connect to it again.',
  writingTalvane: `${NOT_VERIFIED} Turn the instrument ${TO_RETURN} ${REPEAT}`,
  writingDvl: NOT_CONFIRMED,
  slowDvl: NOT_CONFIRMED,
  notConfirmed: NOT_CONFIRMED,
  perhapsConfirmed:
    'The instrument is running the new firmware, but the firmware might not have been confirmed. Nothing was erased. ' +
    'Turn the instrument off and on, connect to it again and check its firmware version. If it is still the previous version, repeat the upgrade.',
  notReset:
    'The new firmware is confirmed, but the recorder might not have been erased and the settings might not have been reset. ' +
    `${RECONNECT} and reset it to factory defaults on the "Reset" tab.`,
};

/**
 * Explains an interruption, and what to do now.
 * @param minutes for which the instrument must stay powered
 */
export function adviceAfter(interruption: Interruption, minutes: number): string {
  if (minutes === 0) return advice[interruption];
  const state = interruption === 'writingTalvane' ? `${NOT_VERIFIED} ${MAY_BE_WRITING}` : MAY_BE_WRITING;
  return `${state} ${keepPowered(minutes)} Then turn it ${TO_RETURN} ${REPEAT}`;
}

const STILL_WRITING = 'The instrument will continue to write its new firmware, which will not be confirmed.';
const WILL_RETURN =
  'The new firmware will not be confirmed: the instrument will return to its previous firmware when it restarts.';

const consequences: Record<Interruption, string> = {
  unchanged: 'The instrument will keep its current firmware.',
  restarting: 'The instrument will return to its previous firmware.',
  writingTalvane: STILL_WRITING,
  writingDvl: STILL_WRITING,
  slowDvl: WILL_RETURN,
  notConfirmed: WILL_RETURN,
  perhapsConfirmed: 'The new firmware might not be confirmed.',
  notReset: 'The recorder might not be erased, and the settings might not be reset.',
};

/** Explains what would happen if the user interrupted an upgrade now. The parameters are those of `adviceAfter`. */
export const consequenceOf = (interruption: Interruption, minutes: number): string =>
  minutes > 0 ? `${consequences[interruption]} ${keepPowered(minutes)}` : consequences[interruption];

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
      return state.verifyDvlError ? 'slowDvl' : 'writingDvl';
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
