import { genericLog, LogMap, sleep } from '../../core';
import type { CurrentLink, LinkEar } from '../link/device-link';
import type { DeviceActivity, DeviceStateRefs, StreamingMode } from '../types';
import { orderIn, type Order } from './orders';
import { askWhatItDoes, type Finding } from './question';
import { bootBanner, PAUSE_AFTER_BANNER_MS, RESTART_LIMIT_MS } from './restart';
import { SilenceWatch } from './silence-watch';
import { TextBetweenRecords } from './text-between-records';

/** The instrument finishes its measurement in this time. */
export const STOP_PAUSE_MS = 2000;
/** What a slow line has still to carry before the answer to a stop takes no longer. */
const LONGEST_END_MS = 30_000;
const LOOK_FOR_END_MS = 100;
/** A pause that is longer, and twice as long as those before, is asked about: the instrument may wait for triggers. */
const PATIENCE_MS = 3000;
const LONGEST_PATIENCE_MS = 55_000;
/** The user is told then at the earliest, and when there was time for an answer. */
const TOLD_AFTER_MS = 10_000;
const ANSWER_MS = 5000;
const PAUSE_BETWEEN_QUESTIONS_MS = 5000;
/** An instrument that measures in silence for hours is asked no more often. */
const LONGEST_PAUSE_BETWEEN_QUESTIONS_MS = 60_000;

/** Longer than every line that orders something. Whatever else is written doesn't matter here. */
const LONGEST_ORDER = 256;
const KEPT_TEXT_LENGTH = 256;
const answer = /(OK|ERROR)(\*[0-9A-Fa-f]{2})?\r\n/;

const decoder = new TextDecoder('latin1'); // a character for each byte, whatever it is

/** What no other measurement sends. */
const ownRecords: Partial<Record<StreamingMode, string>> = {
  spectrum: 'SpectrumDataV3',
  noiseTest: 'SpectrumDataV3',
  fieldCalibration: 'FieldCalibrationData',
};

function tell(message: string): void {
  void genericLog(message, { level: 'INFO', code: LogMap.GENERIC_LOG, notifyUser: true });
}

/**
 * The one place that knows what the instrument does: takes commands, measures, or restarts. It believes nobody who
 * has sent something. It looks at what is written on the link, whoever writes it, and at what arrives, and where that
 * leaves a doubt it asks the instrument. Nobody else writes `mode` and `isRestarting` of the device's state.
 *
 * A measurement costs next to nothing here: whoever reads its records says that they come.
 */
export class Activity implements DeviceActivity, LinkEar {
  readonly #state: DeviceStateRefs;
  readonly #current: CurrentLink;
  /** Nothing is judged before the login is through, nor on a link for the command line alone. */
  #isFollowed = false;
  /** The data port takes no commands: there the records alone tell. */
  #canAsk = false;
  /** Was written, and is not answered yet. */
  #order: Order | undefined;
  /** The same, also when something else was written since. What comes of it was not done elsewhere. */
  #ownOrder: Order | undefined;
  /** Accepted before anybody knew what the instrument does. */
  #earlyOrder: Order | undefined;
  #text: TextBetweenRecords | undefined;
  #lastText = '';
  /** Somebody here has started the measurement in this mode. */
  #isModeKnown = false;
  #isOwnRestart = false;
  #pause: ReturnType<typeof setTimeout> | undefined;
  /** It was told to stop, and finishes. */
  #isEnding = false;
  #question: Promise<Finding> | undefined;
  /** To the last question. */
  #isAnswering = false;
  #hasUnaskedRecords = false;
  #askedAt = -Infinity;
  /** Changes whenever the instrument was seen to begin or end something. */
  #changes = 0;
  readonly #silence = new SilenceWatch((silentMs, longestPauseMs) =>
    this.#onSilence(silentMs, longestPauseMs),
  );

  constructor(state: DeviceStateRefs, current: CurrentLink) {
    this.#state = state;
    this.#current = current;
  }

  get #isMeasuring(): boolean {
    return this.#state.mode.value !== null;
  }

  /** To be read before the measurement ends, and told with it. */
  get #recordingEnd(): string {
    return this.#state.isRecording.value ? '. The recording has ended with it' : '';
  }

  follow(mode: StreamingMode | null, canAsk = true): void {
    this.#isFollowed = true;
    this.#canAsk = canAsk;
    if (this.#earlyOrder) this.#obey(this.#earlyOrder);
    else if (mode) this.#begin(mode, false);
  }

  /** The link has gone, and with it all that was known. */
  forget(): void {
    this.#isFollowed = false;
    this.#canAsk = false;
    this.#order = undefined;
    this.#earlyOrder = undefined;
    this.#text = undefined;
    this.#lastText = '';
    this.#askedAt = -Infinity;
    this.#end();
    if (!this.#isOwnRestart) this.#state.isRestarting.value = false;
  }

  play(): void {
    this.#changes++;
    this.#isModeKnown = false;
    this.#state.mode.value = 'standard';
  }

  endPlay(): void {
    this.#end();
  }

  noteRecords(mode: StreamingMode, classNames?: ReadonlySet<string>): void {
    const { value: known } = this.#state.mode;
    if (known === null) return;
    if (this.#isModeKnown) {
      const own = ownRecords[known];
      const isOver = classNames !== undefined && (own ? !classNames.has(own) : mode !== 'standard');
      if (!isOver) return;
      this.#isModeKnown = false; // somebody else has ended it and begun another one
    }
    this.#state.mode.value = mode;
  }

  /** Records of the running measurement have come. */
  hearRecords(): void {
    this.#silence.hear(this.#canAsk && this.#state.silence.value === 'ofAll');
    if (this.#state.silence.value) this.#state.silence.value = null;
  }

  async whileRestarting<T>(work: () => Promise<T>): Promise<T> {
    this.#isOwnRestart = true;
    this.#state.isRestarting.value = true;
    try {
      return await work();
    } finally {
      this.#isOwnRestart = false;
      this.#state.isRestarting.value = false;
    }
  }

  /**
   * For a stop that has no answer yet: on a slow line many records come before it.
   * @returns whether the instrument has accepted it
   */
  async awaitEnd(): Promise<boolean> {
    const link = this.#current.value;
    const giveUpAt = performance.now() + LONGEST_END_MS;
    const isOver = () => !this.#isMeasuring || this.#isEnding;
    const isWorthWaiting = () =>
      !isOver() && this.#silence.silentMs < PATIENCE_MS && performance.now() < giveUpAt;
    if (isWorthWaiting())
      tell('The line is slow: data is still on its way. Waiting for the instrument to stop');
    while (isWorthWaiting()) await sleep(LOOK_FOR_END_MS);
    return isOver() && link === this.#current.value;
  }

  ask(isChangeTold = true): Promise<Finding> {
    this.#question ??= this.#ask(isChangeTold).finally(() => {
      this.#question = undefined;
    });
    return this.#question;
  }

  noteWritten(bytes: Uint8Array): void {
    this.#order = bytes.length <= LONGEST_ORDER ? orderIn(decoder.decode(bytes)) : undefined;
    this.#ownOrder = this.#order ?? this.#ownOrder;
    this.#lastText = ''; // what was said before answers nothing
  }

  hear(chunk: Uint8Array): void {
    const link = this.#current.value;
    if (!link || link.type === 'FILE') return;
    const isExpectingText = this.#order !== undefined || this.#state.isRestarting.value;
    // The answer to a download is full of records. Those of a measurement are read elsewhere, but on a serial line
    // nothing else than its text tells that the instrument has restarted.
    const isBusy = link.dataExchanges > 0 || !this.#isFollowed;
    const isOfNoInterest = this.#isMeasuring ? link.type !== 'UART' : isBusy;
    if (isOfNoInterest && !isExpectingText) {
      this.#text = undefined;
      return;
    }
    this.#text ??= new TextBetweenRecords();
    const recordsBefore = this.#text.recordCount;
    const text = this.#text.read(chunk);
    if (text.length > 0) this.#readText(decoder.decode(text), link.type === 'UART');
    const hasRecords = this.#text !== undefined && this.#text.recordCount > recordsBefore;
    if (!hasRecords || this.#isMeasuring || isBusy) return;
    this.#hasUnaskedRecords = true;
    this.#doubt();
  }

  #readText(text: string, isSerial: boolean): void {
    this.#lastText = (this.#lastText + text).slice(-KEPT_TEXT_LENGTH);
    if (isSerial && this.#isFollowed && bootBanner.test(this.#lastText)) {
      this.#lastText = '';
      this.#order = undefined;
      this.#noteBoot();
    }
    const reply = this.#order && answer.exec(this.#lastText)?.[1];
    if (!reply) return;
    const order = this.#order!;
    this.#order = undefined;
    this.#ownOrder = undefined;
    if (reply !== 'OK') return;
    if (this.#isFollowed) this.#obey(order);
    else this.#earlyOrder = order;
  }

  /** The instrument has accepted it. */
  #obey(order: Order): void {
    if (order === 'stop') {
      this.#isEnding = true;
      clearTimeout(this.#pause);
      this.#pause = setTimeout(() => this.#end(), STOP_PAUSE_MS);
    } else if (order === 'restart') {
      this.#end();
      this.#restart(RESTART_LIMIT_MS);
    } else this.#begin(order.starts, true);
  }

  #restart(limitMs: number): void {
    this.#state.isRestarting.value = true;
    clearTimeout(this.#pause);
    this.#pause = setTimeout(() => {
      if (!this.#isOwnRestart) this.#state.isRestarting.value = false;
    }, limitMs);
  }

  #noteBoot(): void {
    const wasAwaited = this.#state.isRestarting.value;
    const recordingEnd = this.#recordingEnd;
    this.#end();
    this.#restart(PAUSE_AFTER_BANNER_MS);
    if (this.#isOwnRestart) return;
    this.#state.restarts.value++;
    if (!wasAwaited) tell(`The instrument has restarted${recordingEnd}`);
  }

  #begin(mode: StreamingMode, isModeKnown: boolean): void {
    if (this.#isMeasuring) this.#end(); // whoever shows the measurement begins anew
    clearTimeout(this.#pause);
    this.#changes++;
    this.#ownOrder = undefined;
    this.#isModeKnown = isModeKnown;
    this.#state.mode.value = mode;
    this.#silence.begin();
  }

  #end(): void {
    clearTimeout(this.#pause);
    this.#silence.end();
    this.#changes++;
    this.#isEnding = false;
    this.#ownOrder = undefined;
    this.#text = undefined;
    this.#state.silence.value = null;
    this.#state.mode.value = null;
  }

  /** Records come that nobody here has asked for. */
  #doubt(): void {
    if (!this.#canAsk || this.#isEnding || this.#state.isRestarting.value) return;
    if (performance.now() - this.#askedAt < PATIENCE_MS) return;
    void this.ask().catch(() => {}); // a lost link is told by itself
  }

  async #ask(isChangeTold: boolean): Promise<Finding> {
    const link = this.#current.value;
    if (!link || link.type === 'FILE' || !this.#canAsk) return 'isSilent';
    const changes = this.#changes;
    this.#hasUnaskedRecords = false;
    const finding = await askWhatItDoes(link);
    this.#askedAt = performance.now();
    if (link !== this.#current.value) return finding;
    this.#isAnswering = finding !== 'isSilent';
    // What it began or ended meanwhile was seen by itself.
    if (changes === this.#changes) this.#judge(finding, isChangeTold);
    return this.#isMeasuring ? 'measures' : finding;
  }

  #judge(finding: Finding, isChangeTold: boolean): void {
    if (this.#isMeasuring) {
      if (finding !== 'takesCommands' || this.#isEnding) return;
      const where = this.#ownOrder === 'stop' ? '' : ': it was stopped elsewhere';
      const recordingEnd = this.#recordingEnd;
      this.#end();
      if (isChangeTold) tell(`The measurement has ended${where}${recordingEnd}`);
    } else if (finding === 'measures' || (finding !== 'takesCommands' && this.#hasUnaskedRecords)) {
      const where = typeof this.#ownOrder === 'object' ? '' : ': it was started elsewhere';
      this.#begin('standard', false);
      if (isChangeTold) tell(`The instrument measures${where}`);
    }
  }

  #onSilence(silentMs: number, longestPauseMs: number): void {
    const usualMs = 2 * longestPauseMs;
    const patience = Math.min(Math.max(PATIENCE_MS, usualMs), LONGEST_PATIENCE_MS);
    if (silentMs < patience) return;
    const sinceQuestion = performance.now() - this.#askedAt;
    const isAskedEnough =
      sinceQuestion < PAUSE_BETWEEN_QUESTIONS_MS ||
      (this.#isAnswering && sinceQuestion < Math.min(silentMs / 2, LONGEST_PAUSE_BETWEEN_QUESTIONS_MS));
    if (this.#canAsk && !isAskedEnough) void this.ask().catch(() => {}); // a lost link is told by itself

    if (this.#state.silence.value || silentMs < Math.max(TOLD_AFTER_MS, patience + ANSWER_MS)) return;
    const isAlive = this.#canAsk && this.#isAnswering;
    if (!isAlive) this.#state.silence.value = 'ofAll';
    else if (silentMs >= usualMs) this.#state.silence.value = 'ofData';
  }
}
