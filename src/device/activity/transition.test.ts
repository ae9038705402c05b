/*
 * Runs chains of named events through `transition` and compares the resulting public state and the
 * collected effects with a table. A chain is one string such as `login completed > START
 * accepted`; `run` splits it, looks up each event, and feeds the state from one step into the
 * next, always beginning with `initialState`. No instrument, timer or link takes part, because
 * elapsed times and answers are plain values within the events. The last test calls `transition`
 * directly, since `run` gives each answer the current change count and so cannot produce an
 * outdated one.
 */
import { expect, test } from 'vitest';
import {
  initialState,
  publicState,
  type ActivityEvent,
  type ActivityState,
  type Effect,
} from './activity-state';
import { transition } from './transition';

/** Events by the words that the table of cases uses. */
const events = {
  'login completed': { type: 'followed', mode: null },
  'login completed, data arrives': { type: 'followed', mode: 'standard' },
  'link closed': { type: 'linkClosed' },
  'START written': { type: 'written', command: { starts: 'standard' } },
  'STOP written': { type: 'written', command: 'stop' },
  refused: { type: 'refused' },
  'START accepted': { type: 'accepted', command: { starts: 'standard' } },
  'STARTSPECTRUM accepted': { type: 'accepted', command: { starts: 'spectrum' } },
  'STOP accepted': { type: 'accepted', command: 'stop' },
  'REBOOT accepted': { type: 'accepted', command: 'restart' },
  'TRANSP_MODE_EN accepted': { type: 'accepted', command: 'enterTransparentMode' },
  'TRANSP_MODE_DISABLE accepted': { type: 'accepted', command: 'leaveTransparentMode' },
  'boot message': { type: 'bootMessage' },
  'unknown text': { type: 'unknownText' },
  'own restart begins': { type: 'ownRestartStarted' },
  'own restart ends': { type: 'ownRestartEnded' },
  'unexpected records': { type: 'unexpectedRecords', msSinceQuery: Infinity, canQuery: true },
  'records of a spectrum': { type: 'recordsShowMode', mode: 'spectrum' },
  'only AHRS records for seconds': {
    type: 'recordsShowMode',
    mode: 'standard',
    classNames: new Set(['AhrsDataV2']),
  },
  'check: records arrive': check(20),
  'check: silence': check(4000),
  'check: usual pause': check(4000, 5000),
  'check: silence for 20 s': check(20_000),
  'records after silence': { type: 'recordsAfterSilence' },
  'answers ID': answer('takesCommands'),
  'answers ID, but records': { ...answer('takesCommands'), hasRecords: true },
  'refuses ID': answer('measures'),
  'no answer': answer('isSilent'),
  'no answer, but records': { ...answer('isSilent'), hasRecords: true },
} satisfies Record<string, ActivityEvent>;

/**
 * Builds a check event from two durations. With the default pause of 20 ms, twice the pause is far
 * below the 3000 ms minimum, so 4000 ms of silence counts as unusual. With a pause of 5000 ms, the
 * limit rises to 10,000 ms and the same 4000 ms passes as a usual pause.
 */
function check(silentMs: number, longestPauseMs = 20) {
  // An infinite time since the last query means that the query interval never holds a query back.
  // With `isAnswering` false, a silence that is long enough to be reported becomes `ofAll`, not
  // `ofData`.
  const reception = { msSinceQuery: Infinity, isQuerying: false, isAnswering: false, canQuery: true };
  return { type: 'check', silentMs, longestPauseMs, ...reception } as const;
}

/**
 * The three activities stand for an accepted ID, a refused ID and no reply. Reporting is switched
 * on, so that a change found by a query shows its notice or warning among the effects. The change
 * count of 0 is only a filler, which `run` overwrites.
 */
function answer(activity: 'takesCommands' | 'measures' | 'isSilent') {
  return {
    type: 'queryAnswered',
    activity,
    hasRecords: false,
    isChangeReported: true,
    changeCount: 0,
  } as const;
}

/**
 * Turns an effect into one string for the table. Effects that are strings already, such as
 * `query`, stay as they are; a warning gets a prefix that tells it from a plain notice.
 */
function describeEffect(effect: Effect): string {
  if (typeof effect === 'string') return effect;
  return 'warning' in effect ? `Warning: ${effect.warning}` : effect.notice;
}

/** Runs the events one after the other. Each answer belongs to a query of that moment. */
function run(names: string) {
  let state: ActivityState = initialState;
  // Collects the effects of the whole chain, not only those of the last event, so a row must list
  // them in the order in which they arise.
  const effects: unknown[] = [];
  for (const name of names.split(' > ')) {
    const event = events[name as keyof typeof events] as ActivityEvent;
    // The cast above hides a misspelled name from the type checker, so it has to fail here and not
    // as an obscure error within `transition`.
    if (!event) throw new Error(`Unknown event: ${name}`);
    // Read before the transition, because an answer counts only if its change count equals that of
    // the state it meets. Without this, the filler 0 would make `transition` ignore the answers
    // after the first change of phase.
    const { changeCount } = state;
    const next = transition(state, event.type === 'queryAnswered' ? { ...event, changeCount } : event);
    state = next.state;
    effects.push(...next.effects.map(describeEffect));
  }
  const { mode, silence, isRestarting, isTransparent } = publicState(state);
  // A flag that is not set yields false and a missing mode or silence is falsy, so the filter
  // leaves only what applies. A measurement without any sign of life gives `standard, ofAll`; if
  // nothing is left, the empty text becomes `idle`.
  const shown = [mode, silence, isRestarting && 'restarting', isTransparent && 'transparent'];
  return [shown.filter(Boolean).join(', ') || 'idle', ...effects];
}

const login = 'login completed';
/**
 * The mode is known here from the accepted command. Records of a spectrum alone therefore do not
 * change it, whereas a second accepted start makes it open to correction.
 */
const measuring = `${login} > START accepted`;
const elsewhere = 'outside this application';

// Each row holds the chain, then the expected state, then the expected effects, if there are any.
// For example, a measurement followed by `STOP accepted` and `check: records arrive` is still
// `standard` and has asked for one `query`: 20 ms of silence is less than the 1000 ms after which
// the records count as stopped. The title of a case shows only the first two entries, so rows that
// differ in their effects alone need a look at the chain.
test.each([
  // Measurements
  [login, 'idle'],
  ['login completed, data arrives', 'standard'],
  [`${login} > STARTSPECTRUM accepted`, 'spectrum'],
  [`START accepted > ${login}`, 'standard'],
  [`${login} > START written > refused`, 'idle'],
  [`${measuring} > link closed`, 'idle'],

  // The end of a measurement: the OK to STOP counts once the records have stopped.
  [`${measuring} > STOP accepted`, 'standard'],
  [`${measuring} > STOP accepted > check: silence`, 'idle'],
  [`${measuring} > STOP accepted > check: records arrive`, 'standard', 'query'],
  [`${measuring} > STOP accepted > check: records arrive > refuses ID`, 'standard', 'query'],
  [`${measuring} > STOP accepted > check: usual pause > answers ID`, 'idle', 'query'],

  // A measurement that begins right after a stop has an end of its own.
  [`${measuring} > STOP accepted > START accepted > check: silence`, 'standard', 'query'],
  [`${login} > STOP accepted > START accepted > STOP accepted > check: silence`, 'idle'],
  [
    `${measuring} > STOP accepted > START accepted > answers ID`,
    'idle',
    `Warning: The measurement was stopped ${elsewhere}`,
  ],

  // Changes that were caused elsewhere show in the answers to queries.
  [`${login} > unexpected records`, 'idle', 'query'],
  [`${login} > refuses ID`, 'standard', `The instrument is measuring: it was started ${elsewhere}`],
  [
    `${login} > no answer, but records`,
    'standard',
    `The instrument is measuring: it was started ${elsewhere}`,
  ],
  [`${login} > no answer`, 'idle'],
  [`${login} > START written > refuses ID`, 'standard', 'The instrument is measuring'],
  [`${measuring} > answers ID`, 'idle', `Warning: The measurement was stopped ${elsewhere}`],
  [`${measuring} > STOP written > answers ID`, 'idle', 'The measurement has stopped'],
  [`${measuring} > STOP written > refused > answers ID`, 'idle', 'The measurement has stopped'],
  [`${measuring} > no answer`, 'standard'],
  [`${measuring} > answers ID, but records`, 'standard'],

  // A restart
  [`${login} > REBOOT accepted`, 'restarting'],
  [`${login} > REBOOT accepted > boot message`, 'restarting', 'countRestart'],
  [`${login} > REBOOT accepted > boot message > check: silence`, 'idle', 'countRestart'],
  [`${login} > boot message`, 'restarting', 'countRestart', 'Warning: The instrument has restarted'],
  [`${login} > own restart begins > boot message > check: silence`, 'restarting'],
  [`${login} > own restart begins > link closed > ${login}`, 'restarting'],
  [`${login} > own restart begins > boot message > check: silence > own restart ends`, 'idle'],
  // The work has failed, so nobody else reads the settings again.
  [
    `${login} > own restart begins > boot message > own restart ends`,
    'restarting',
    'countRestart',
    'Warning: The instrument has restarted',
  ],

  // An unknown text may be a damaged boot message, but only if a restart is expected.
  [`${login} > unknown text`, 'idle'],
  [`${login} > REBOOT accepted > unknown text`, 'restarting', 'confirmRestart'],
  [`${login} > own restart begins > REBOOT accepted > unknown text`, 'restarting'],
  [`${login} > REBOOT accepted > boot message > unknown text`, 'restarting', 'countRestart'],

  // It always ends, whatever is accepted right after the boot message.
  [
    `${login} > boot message > STOP accepted > check: silence`,
    'idle',
    'countRestart',
    'Warning: The instrument has restarted',
  ],
  [
    `${login} > boot message > START accepted`,
    'standard',
    'countRestart',
    'Warning: The instrument has restarted',
  ],

  // During a measurement, neither the OK to REBOOT nor a boot message is enough.
  [`${measuring} > REBOOT accepted > check: records arrive`, 'standard'],
  [`${measuring} > REBOOT accepted > check: silence > refuses ID`, 'standard', 'query'],
  [`${measuring} > REBOOT accepted > check: silence > no answer, but records`, 'standard', 'query'],
  [
    `${measuring} > REBOOT accepted > check: silence > no answer`,
    'restarting',
    'query',
    'The instrument is restarting',
  ],
  [
    `${measuring} > REBOOT accepted > boot message`,
    'restarting',
    'countRestart',
    'Warning: The instrument has restarted',
  ],
  [`${measuring} > boot message > check: records arrive`, 'standard'],
  [`${measuring} > boot message > boot message`, 'standard'],
  [`${measuring} > boot message > START accepted`, 'standard', 'countRestart'],
  [
    `${measuring} > boot message > check: silence > answers ID`,
    'restarting',
    'query',
    'countRestart',
    'Warning: The instrument has restarted',
  ],

  // Nor is the OK to START: an instrument that is measuring refuses it. The records show the mode.
  [`${measuring} > STARTSPECTRUM accepted`, 'standard'],
  [`${measuring} > STARTSPECTRUM accepted > records of a spectrum`, 'spectrum'],
  [`${measuring} > records of a spectrum`, 'standard'],
  [`${login} > STARTSPECTRUM accepted > only AHRS records for seconds`, 'standard'],

  // Transparent mode: all other answers come from the unit inside.
  [`${login} > TRANSP_MODE_EN accepted`, 'transparent'],
  [`${login} > TRANSP_MODE_EN accepted > START accepted > unexpected records`, 'transparent'],
  [`${login} > TRANSP_MODE_EN accepted > REBOOT accepted > refuses ID`, 'transparent'],
  [`${login} > TRANSP_MODE_EN accepted > TRANSP_MODE_DISABLE accepted`, 'idle'],
  [`${login} > TRANSP_MODE_EN accepted > link closed`, 'idle'],
  ['TRANSP_MODE_EN accepted > START accepted', 'transparent'], // a connection for the command line only
  ['TRANSP_MODE_EN accepted > TRANSP_MODE_DISABLE accepted', 'idle'],
  [
    `${login} > TRANSP_MODE_EN accepted > boot message`,
    'restarting',
    'countRestart',
    'Warning: The instrument has restarted',
  ],
  [`${measuring} > TRANSP_MODE_EN accepted`, 'standard'],
  [`${measuring} > STOP accepted > TRANSP_MODE_EN accepted`, 'transparent'],

  // A measurement without data
  [`${measuring} > check: records arrive`, 'standard'],
  [`${measuring} > check: usual pause`, 'standard'],
  [`${measuring} > check: silence`, 'standard', 'query'],
  [`${measuring} > check: silence for 20 s`, 'standard, ofAll', 'query'],
  [`${measuring} > check: silence for 20 s > records after silence`, 'standard', 'query'],
])('%s: %s', (names, ...expected) => {
  // The comparison covers the whole list, so an additional effect fails a case just as a missing
  // one does.
  expect(run(names)).toEqual(expected);
});

// Without the comparison of change counts, this answer would end the measurement with a warning,
// because it says that the instrument takes commands and that no records arrive.
test('an answer from before the last change decides nothing', () => {
  const { state } = transition(initialState, events['login completed, data arrives']);
  // Login with data raises the count by one, so one less is the count from before the login, as if
  // the query had been sent then.
  const late = transition(state, { ...events['answers ID'], changeCount: state.changeCount - 1 });
  expect(late).toEqual({ state, effects: [] });
});
