import type { DeviceState, StreamingMode } from '../types';
import type { CommandEffect } from '../text/command-effects';
import type { InstrumentActivity } from './query-activity';
import { PAUSE_AFTER_BANNER_MS, RESTART_LIMIT_MS } from '../text/restart';

/** The instrument completes its measurement within this time after it has accepted STOP. */
export const STOP_PAUSE_MS = 2000;
/** Time between two checks whether the data of a measurement still arrives. */
const CHECK_INTERVAL_MS = 500;

/**
 * The first sign that a measurement has ended. None of them has a checksum, and an OK may be the answer to another
 * line, so the measurement goes on until a second sign confirms the end.
 */
export type EndSign = 'stopAccepted' | 'restartAccepted' | 'bootMessage';

export interface Measuring {
  readonly name: 'measuring';
  readonly mode: StreamingMode;
  /** True if the mode is that of an accepted start command; false if it is derived from the newest records. */
  readonly isModeKnown: boolean;
  readonly silence: DeviceState['silence'];
  readonly endSign?: EndSign;
}

export type Phase =
  /** The login isn't completed, or the link serves only the command line. */
  | { readonly name: 'notFollowed'; readonly accepted?: CommandEffect }
  | { readonly name: 'takingCommands' }
  | Measuring
  | { readonly name: 'restarting'; readonly hasBooted: boolean }
  /** Every line goes to a unit inside the instrument. */
  | { readonly name: 'transparent' }
  | { readonly name: 'playingFile'; readonly mode: StreamingMode };

export interface ActivityState {
  readonly phase: Phase;
  /** Counts phases and measurements, so that an answer from before the last change can be recognized. */
  readonly changeCount: number;
  /** The application restarts the instrument itself. On the network this takes more than one link. */
  readonly isOwnRestart: boolean;
  /** The last command written here that can change the phase. A change without one was caused elsewhere. */
  readonly ownCommand?: CommandEffect;
}

/** How the records and the answers of the instrument have arrived lately. */
export interface ReceptionTimes {
  readonly silentMs: number;
  /** The longest pause between two records of this measurement. */
  readonly longestPauseMs: number;
  readonly msSinceQuery: number;
  /** A query is waiting for its answer. The noise of an open serial line can prolong this. */
  readonly isQuerying: boolean;
  /** Whether the instrument has answered the last query. */
  readonly isAnswering: boolean;
  /** The data port accepts no queries. */
  readonly canQuery: boolean;
}

export type ActivityEvent =
  /** The login is completed. A mode: data was already arriving. */
  | { readonly type: 'followed'; readonly mode: StreamingMode | null }
  | { readonly type: 'linkClosed' }
  | { readonly type: 'playbackStarted' }
  | { readonly type: 'playbackEnded' }
  | { readonly type: 'ownRestartStarted' }
  | { readonly type: 'ownRestartEnded' }
  /** A command was written here, by the application, a script or the user. */
  | { readonly type: 'written'; readonly command: CommandEffect }
  /** An OK has arrived after the command. */
  | { readonly type: 'accepted'; readonly command: CommandEffect }
  /** An ERROR has arrived after the last command that was written. */
  | { readonly type: 'refused' }
  /** The text that an instrument sends on its serial line when it has started. */
  | { readonly type: 'bootMessage' }
  /** A text that is as long as a boot message has ended, but contains none. */
  | { readonly type: 'unknownText' }
  /** Records arrive although no measurement is known. */
  | ({ readonly type: 'unexpectedRecords' } & Pick<ReceptionTimes, 'msSinceQuery' | 'canQuery'>)
  | { readonly type: 'recordsAfterSilence' }
  /** The mode that the newest records belong to; with all classes of the last seconds, if those are known. */
  | {
      readonly type: 'recordsShowMode';
      readonly mode: StreamingMode;
      readonly classNames?: ReadonlySet<string>;
    }
  /** The time of `checkDelay` has passed. */
  | ({ readonly type: 'check' } & ReceptionTimes)
  | {
      readonly type: 'queryAnswered';
      readonly activity: InstrumentActivity;
      /** `changeCount` at the time of the query. */
      readonly changeCount: number;
      /** Records have arrived since the query. */
      readonly hasRecords: boolean;
      readonly isChangeReported: boolean;
    };

export type Effect =
  | 'query'
  | 'confirmRestart'
  | 'countRestart'
  | { readonly notice: string }
  /** A notice of something that the user did not expect and that ends a measurement. */
  | { readonly warning: string };

export const initialState: ActivityState = {
  phase: { name: 'notFollowed' },
  changeCount: 0,
  isOwnRestart: false,
};

/** Time until the phase has to be checked, in ms; undefined: only an event changes it. */
export function checkDelay(phase: Phase): number | undefined {
  if (phase.name === 'restarting') return phase.hasBooted ? PAUSE_AFTER_BANNER_MS : RESTART_LIMIT_MS;
  if (phase.name !== 'measuring') return undefined;
  if (!phase.endSign) return CHECK_INTERVAL_MS;
  return phase.endSign === 'bootMessage' ? PAUSE_AFTER_BANNER_MS : STOP_PAUSE_MS;
}

export const isTransparent = (phase: Phase): boolean =>
  phase.name === 'transparent' || (phase.name === 'notFollowed' && phase.accepted === 'enterTransparentMode');

/** The part of the state that the rest of the application can see. */
export function publicState({ phase, isOwnRestart }: ActivityState) {
  return {
    mode: phase.name === 'measuring' || phase.name === 'playingFile' ? phase.mode : null,
    silence: phase.name === 'measuring' ? phase.silence : null,
    isRestarting: isOwnRestart || phase.name === 'restarting',
    isTransparent: isTransparent(phase),
  };
}
