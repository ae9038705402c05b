/*
 * Computes the next state of the instrument and the effects to carry out from the current state
 * and one event. It keeps nothing between calls and has no timers or input of its own: the caller
 * must pass the returned state back with the next event, and must give each answer the change
 * count that was valid when its query was sent. `transition` hands the event to a function for its
 * kind, and these build their results with `stay`, `adjust` or `enter`. During a measurement, an
 * accepted STOP or REBOOT or a boot message is first only noted as an end sign, which later checks
 * and answers confirm or discard.
 */
import type { StreamingMode } from '../types';
import {
  initialState,
  isTransparent,
  type ActivityEvent,
  type ActivityState,
  type Effect,
  type EndSign,
  type Measuring,
  type Phase,
  type ReceptionTimes,
} from './activity-state';
import type { CommandEffect } from '../text/command-effects';

/** A measurement whose last record is older has paused or ended. */
const RECENT_RECORD_MS = 1000;

/**
 * The instrument is queried after a pause of at least this time that is also twice as long as any before. Shorter pauses can
 * be those between triggers.
 */
export const MIN_SILENCE_MS = 3000;
/**
 * Limits what is learned from earlier pauses: after a pause of 40 s, twice that would be 80 s, but
 * the query is due after 55 s.
 */
const MAX_USUAL_SILENCE_MS = 55_000;
/** The user is notified of silence after this time at the earliest, and only if there was time for an answer. */
const MIN_REPORTED_SILENCE_MS = 10_000;
/**
 * Added to the expected silence before the user is notified. After a pause of 20 s, the query is
 * due at 40 s and the report at 45 s at the earliest.
 */
const ANSWER_MS = 5000;
/**
 * Keeps queries apart even when the instrument does not answer and each check finds the silence
 * still there.
 */
const MIN_QUERY_INTERVAL_MS = 5000;
/** Maximum interval between queries while a measurement sends no data. */
const MAX_QUERY_INTERVAL_MS = 60_000;

interface Transition {
  readonly state: ActivityState;
  readonly effects: readonly Effect[];
}

/**
 * Shared by all transitions, which is possible because phases are replaced by new objects and
 * never modified.
 */
const takingCommands: Phase = { name: 'takingCommands' };

/**
 * The mode is known if an accepted command named it, and otherwise only assumed until the records
 * show it. A new measurement has no end sign, so the sign of an earlier STOP cannot end it.
 */
const measuring = (mode: StreamingMode, isModeKnown: boolean): Measuring => ({
  name: 'measuring',
  mode,
  isModeKnown,
  silence: null,
});

/** The record class by which a special measurement is recognized. A spectrum and a noise test send the same class. */
const ownRecords: Partial<Record<StreamingMode, string>> = {
  spectrum: 'SpectrumDataV3',
  noiseTest: 'SpectrumDataV3',
  fieldCalibration: 'FieldCalibrationData',
};

/**
 * Leaves the change count alone, so the answer to a query that is under way still counts.
 */
const stay = (state: ActivityState, ...effects: Effect[]): Transition => ({ state, effects });

/**
 * Changes details of the phase without a new change count. An answer that is still to come can
 * thus confirm an end sign that was set after its query.
 */
const adjust = (state: ActivityState, phase: Phase): Transition => stay({ ...state, phase });

/**
 * Begins a new phase and makes answers to earlier queries void: a query sent at count 3 is ignored
 * once the count is 4.
 */
function enter(state: ActivityState, phase: Phase, ...effects: Effect[]): Transition {
  const { changeCount, isOwnRestart } = state;
  // `ownCommand` is left out on purpose of this list of fields: a command written in the earlier
  // phase must not explain a later change.
  return { state: { phase, changeCount: changeCount + 1, isOwnRestart }, effects };
}

/** The boot message has arrived, or something else proves the restart: commands are accepted after a moment. */
function enterRestarted(state: ActivityState): Transition {
  const phase: Phase = { name: 'restarting', hasBooted: true };
  // An own restart is neither counted nor reported here; if it fails, `ownRestartEnded` makes up
  // for both.
  if (state.isOwnRestart) return enter(state, phase);
  const isExpected = state.phase.name === 'restarting';
  const warnings = isExpected ? [] : [{ warning: 'The instrument has restarted' }];
  return enter(state, phase, 'countRestart', ...warnings);
}

/**
 * Before the login, only the last accepted command is remembered. It is applied here on top of the
 * phase that the arriving data suggests.
 */
function follow(state: ActivityState, mode: StreamingMode | null): Transition {
  if (state.phase.name !== 'notFollowed') return mode ? enter(state, measuring(mode, false)) : stay(state);
  const { accepted } = state.phase;
  // Data proves a measurement only if no other command was accepted before. After START, the phase
  // passes through `takingCommands`, so that `accept` enters the measurement with its known mode;
  // after STOP, it must be `measuring`, so that the end sign can be set.
  const isMeasuring = mode && (!accepted || accepted === 'stop');
  const followed = enter(state, isMeasuring ? measuring(mode, false) : takingCommands);
  return accepted ? accept(followed.state, accepted) : followed;
}

function accept(state: ActivityState, command: CommandEffect): Transition {
  const { phase } = state;
  switch (phase.name) {
    case 'notFollowed': {
      // An OK from the unit inside must not overwrite the remembered command, or the login would
      // no longer find the transparent mode.
      const isStillTransparent = isTransparent(phase) && command !== 'leaveTransparentMode';
      return isStillTransparent ? stay(state) : adjust(state, { ...phase, accepted: command });
    }
    case 'playingFile':
      return stay(state);
    case 'transparent':
      // Any other OK comes from the unit inside.
      return command === 'leaveTransparentMode' ? enter(state, takingCommands) : stay(state);
    case 'measuring':
      return acceptWhileMeasuring(state, phase, command);
    case 'takingCommands':
    case 'restarting':
      // This also ends a restart early, since an instrument that accepts START is ready.
      if (typeof command === 'object') return enter(state, measuring(command.starts, true));
      if (command === 'restart') return enter(state, { name: 'restarting', hasBooted: false });
      return command === 'enterTransparentMode' ? enter(state, { name: 'transparent' }) : stay(state);
  }
}

function acceptWhileMeasuring(state: ActivityState, phase: Measuring, command: CommandEffect): Transition {
  if (command === 'stop') return adjust(state, { ...phase, endSign: 'stopAccepted' });
  if (command === 'restart') return adjust(state, { ...phase, endSign: 'restartAccepted' });
  if (command === 'leaveTransparentMode') return stay(state);
  // A measuring instrument refuses both to start and to enter the transparent mode.
  const isStart = typeof command === 'object';
  // Without an end sign, the OK to a start contradicts the running measurement. The mode is kept
  // but no longer counts as known, so the next records can correct it.
  if (!phase.endSign) return isStart ? adjust(state, { ...phase, isModeKnown: false }) : stay(state);
  const next: Phase = isStart ? measuring(command.starts, true) : { name: 'transparent' };
  // The accepted command proves that the measurement was over, and so that the boot message was
  // real. The restart is counted now, without a warning.
  const effects: Effect[] = phase.endSign === 'bootMessage' ? ['countRestart'] : [];
  return enter(state, next, ...effects);
}

function handleBootMessage(state: ActivityState): Transition {
  const { phase } = state;
  if (phase.name === 'notFollowed' || phase.name === 'playingFile') return stay(state);
  if (phase.name !== 'measuring') return enterRestarted(state);
  // A boot message confirms an accepted STOP or REBOOT, but a second boot message does not confirm
  // the first.
  const isConfirmed = phase.endSign !== undefined && phase.endSign !== 'bootMessage';
  return isConfirmed ? enterRestarted(state) : adjust(state, { ...phase, endSign: 'bootMessage' });
}

function followRecords(
  state: ActivityState,
  mode: StreamingMode,
  classNames?: ReadonlySet<string>,
): Transition {
  const { phase } = state;
  if (phase.name === 'playingFile') return adjust(state, { ...phase, mode });
  if (phase.name !== 'measuring') return stay(state);
  if (phase.isModeKnown) {
    const own = ownRecords[phase.mode];
    // A special measurement is over when its own record class is missing, as when a spectrum
    // delivers only `AhrsDataV2`. A mode without such a class is over when the records show
    // anything but `standard`. Without class names, a known mode stays.
    const isOver = classNames !== undefined && (own ? !classNames.has(own) : mode !== 'standard');
    if (!isOver) return stay(state);
  }
  if (phase.mode === mode && !phase.isModeKnown) return stay(state);
  return adjust(state, { ...phase, mode, isModeKnown: false });
}

function check(state: ActivityState, reception: ReceptionTimes): Transition {
  const { phase } = state;
  // The check ends the restart whatever the silence is, so the caller decides when the instrument
  // has had its moment.
  if (phase.name === 'restarting') return enter(state, takingCommands);
  if (phase.name !== 'measuring') return stay(state);
  const { endSign } = phase;
  if (!endSign) return checkSilence(state, phase, reception);
  const { silentMs, longestPauseMs } = reception;
  if (endSign === 'stopAccepted') {
    // After pauses of 20 ms, 1000 ms of silence is enough; after one of 5000 ms it takes 10,000
    // ms, and until then a query has to decide.
    const haveRecordsStopped = silentMs >= Math.max(RECENT_RECORD_MS, 2 * longestPauseMs);
    return haveRecordsStopped ? enter(state, takingCommands) : stay(state, 'query');
  }
  // Records within the last second refute a restart, so the sign is dropped and the measurement
  // goes on.
  const isRunning = silentMs < RECENT_RECORD_MS;
  return isRunning ? adjust(state, { ...phase, endSign: undefined }) : stay(state, 'query');
}

function checkSilence(state: ActivityState, phase: Measuring, reception: ReceptionTimes): Transition {
  const { silentMs, longestPauseMs, msSinceQuery, isQuerying, canQuery, isAnswering } = reception;
  const usualMs = 2 * longestPauseMs;
  // A longest pause of 1 s gives 3 s, one of 10 s gives 20 s, and one of 40 s gives 55 s.
  const expectedMs = Math.min(Math.max(MIN_SILENCE_MS, usualMs), MAX_USUAL_SILENCE_MS);
  if (silentMs < expectedMs) return stay(state);
  // While the instrument answers, the interval grows with the silence: 20 s after 40 s of silence,
  // and 60 s from 120 s on. Without answers, it stays at 5 s.
  const hasQueried =
    msSinceQuery < MIN_QUERY_INTERVAL_MS ||
    (isAnswering && msSinceQuery < Math.min(silentMs / 2, MAX_QUERY_INTERVAL_MS));
  const effects: Effect[] = canQuery && !hasQueried ? ['query'] : [];

  const isReportable = silentMs >= Math.max(MIN_REPORTED_SILENCE_MS, expectedMs + ANSWER_MS);
  if (phase.silence || !isReportable) return stay(state, ...effects);
  // An instrument that cannot be queried counts as silent altogether. For one that answers, the
  // full double pause applies below, even beyond the 55 s limit.
  const isAlive = canQuery && isAnswering;
  // While it is being queried, the instrument may have stopped answering.
  if (isAlive && (isQuerying || silentMs < usualMs)) return stay(state, ...effects);
  // `adjust` returns no effects, so a query that is due at the same check has to be added here.
  return { ...adjust(state, { ...phase, silence: isAlive ? 'ofData' : 'ofAll' }), effects };
}

type Answer = Extract<ActivityEvent, { type: 'queryAnswered' }>;

function handleAnswer(state: ActivityState, answer: Answer): Transition {
  const { phase, ownCommand } = state;
  if (answer.changeCount !== state.changeCount) return stay(state);
  if (phase.name === 'measuring') {
    return phase.endSign
      ? confirmEnd(state, phase, phase.endSign, answer)
      : handleAnswerWhileMeasuring(state, answer);
  }
  if (phase.name !== 'takingCommands' && phase.name !== 'restarting') return stay(state);
  const { activity, hasRecords, isChangeReported } = answer;
  // Records outweigh a missing answer, but not one which says that commands are accepted.
  const isMeasuring = activity === 'measures' || (activity !== 'takesCommands' && hasRecords);
  if (!isMeasuring) return stay(state);
  // An own START that was written but not yet accepted explains the measurement, so nobody else is
  // named as the cause.
  const cause = typeof ownCommand === 'object' ? '' : ': it was started outside this application';
  const notices = isChangeReported ? [{ notice: `The instrument is measuring${cause}` }] : [];
  // The answer does not tell the mode; `standard` stands until the records show another.
  return enter(state, measuring('standard', false), ...notices);
}

function handleAnswerWhileMeasuring(
  state: ActivityState,
  { activity, hasRecords, isChangeReported }: Answer,
): Transition {
  // If records still arrive, the answer belonged to another line, or was part of a damaged record.
  if (activity !== 'takesCommands' || hasRecords) return stay(state);
  const notice =
    state.ownCommand === 'stop'
      ? { notice: 'The measurement has stopped' }
      : { warning: 'The measurement was stopped outside this application' };
  return enter(state, takingCommands, ...(isChangeReported ? [notice] : []));
}

function confirmEnd(
  state: ActivityState,
  phase: Measuring,
  endSign: EndSign,
  { activity, hasRecords }: Answer,
): Transition {
  // The instrument is still measuring, so the sign was wrong. It must go, or later checks would
  // keep looking for an end.
  if (activity === 'measures' || hasRecords) return adjust(state, { ...phase, endSign: undefined });
  const isAnswering = activity === 'takesCommands';
  if (endSign === 'stopAccepted') return isAnswering ? enter(state, takingCommands) : stay(state); // until the next check
  // Silence after a boot message fits a restart, and an answer after REBOOT shows that it is
  // already over.
  if (endSign === 'bootMessage' || isAnswering) return enterRestarted(state);
  // REBOOT was accepted and nobody answers: the boot message is still to come, and will count the
  // restart.
  return enter(state, { name: 'restarting', hasBooted: false }, { notice: 'The instrument is restarting' });
}

/** Decides what the instrument is doing. `transition.test.ts` describes the behavior case by case. */
export function transition(state: ActivityState, event: ActivityEvent): Transition {
  const { phase } = state;
  switch (event.type) {
    case 'followed':
      return follow(state, event.mode);
    case 'linkClosed':
      // `enter` keeps `isOwnRestart`, so an own restart outlasts the loss of the link that it
      // causes.
      return enter(state, initialState.phase);
    case 'playbackStarted':
      return enter(state, { name: 'playingFile', mode: 'standard' });
    case 'playbackEnded':
      return phase.name === 'playingFile' ? enter(state, initialState.phase) : stay(state);
    case 'ownRestartStarted':
      return stay({ ...state, isOwnRestart: true });
    case 'ownRestartEnded': {
      // The flag is cleared first, and `takingCommands` replaces the phase below, because
      // `enterRestarted` would otherwise leave out the count or the warning.
      const ended = { ...state, isOwnRestart: false };
      if (phase.name !== 'restarting') return stay(ended);
      // After a successful restart, the phase has already changed. So the work has failed, although the instrument has started.
      return phase.hasBooted
        ? enterRestarted({ ...ended, phase: takingCommands })
        : enter(ended, takingCommands);
    }
    case 'written':
      return stay({ ...state, ownCommand: event.command });
    case 'accepted':
      return accept({ ...state, ownCommand: undefined }, event.command);
    case 'refused': {
      // After a pause, this can be the late refusal of an ID that was sent before STOP.
      const isStop = state.ownCommand === 'stop';
      // STOP stays remembered, so that an end found by the next query is still put down to the
      // user and not to somebody else.
      return stay(isStop ? state : { ...state, ownCommand: undefined });
    }
    case 'bootMessage':
      return handleBootMessage(state);
    case 'unknownText': {
      const isExpected = phase.name === 'restarting' && !phase.hasBooted && !state.isOwnRestart;
      return isExpected ? stay(state, 'confirmRestart') : stay(state);
    }
    case 'unexpectedRecords': {
      // Records keep arriving until the answer is there; the minimum interval prevents a query for
      // each of them.
      const isQueryDue = event.canQuery && event.msSinceQuery >= MIN_SILENCE_MS;
      return phase.name === 'takingCommands' && isQueryDue ? stay(state, 'query') : stay(state);
    }
    case 'recordsAfterSilence':
      return phase.name === 'measuring' ? adjust(state, { ...phase, silence: null }) : stay(state);
    case 'recordsShowMode':
      return followRecords(state, event.mode, event.classNames);
    case 'check':
      return check(state, event);
    case 'queryAnswered':
      return handleAnswer(state, event);
  }
}
