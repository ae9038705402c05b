import { genericLog, LogMap, sleep } from '../../core';
import type { CurrentLink, LinkObserver } from '../link/device-link';
import type { DeviceActivity, DeviceStateRefs, StreamingMode } from '../types';
import { AnswerReader } from './answer-reader';
import { queryActivity, type InstrumentActivity } from './query-activity';
import { RecordPace } from './record-pace';
import {
  checkDelay,
  initialState,
  isTransparent,
  publicState,
  type ActivityEvent,
  type Effect,
} from './activity-state';
import { BOOT_PAUSE_MS, MIN_BOOT_TEXT_LENGTH } from '../text/restart';
import { TextBetweenRecords } from '../text/text-between-records';
import { MIN_SILENCE_MS, transition } from './transition';

/** A slow line delivers all data that comes before the answer to STOP within this time. */
const MAX_STOP_DELAY_MS = 30_000;
const STOP_CHECK_INTERVAL_MS = 100;
/**
 * After a measurement, its last records can arrive together with the next answer. Records that still arrive after this time
 * mean that the instrument is measuring.
 */
const RECORDS_END_MS = 1000;

function notify(message: string, notifyOptions?: { color: 'warning' }): void {
  void genericLog(message, { level: 'INFO', code: LogMap.GENERIC_LOG, notifyUser: true, notifyOptions });
}

/**
 * Knows what the instrument is doing. `transition` decides that; this class only supplies the events: from the
 * commands that are written on the link, from everything that arrives, and from the answers to its own queries. It
 * also sets the timers and carries out the effects. No other code writes the same members of the device's state.
 *
 * A measurement costs next to nothing here: the records are read elsewhere, and cause no event.
 */
export class Activity implements DeviceActivity, LinkObserver {
  readonly #device: DeviceStateRefs;
  readonly #current: CurrentLink;
  #state = initialState;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** The data port accepts no commands: only the records show what the instrument is doing. */
  #canQuery = false;
  #query: Promise<InstrumentActivity> | undefined;
  /** Whether the instrument answered the last query. */
  #isAnswering = false;
  #queriedAt = -Infinity;
  readonly #records = new RecordPace();
  readonly #answers = new AnswerReader();
  #text: TextBetweenRecords | undefined;
  /** Length of the text since the instrument began to restart. */
  #restartTextLength = 0;
  #restartTextTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(device: DeviceStateRefs, current: CurrentLink) {
    this.#device = device;
    this.#current = current;
  }

  follow(mode: StreamingMode | null, canQuery = true): void {
    this.#canQuery = canQuery;
    this.#handle({ type: 'followed', mode });
  }

  /** The link has closed. */
  forget(): void {
    this.#canQuery = false;
    this.#answers.forget();
    this.#queriedAt = -Infinity;
    this.#handle({ type: 'linkClosed' });
  }

  play(): void {
    this.#handle({ type: 'playbackStarted' });
  }

  endPlay(): void {
    this.#handle({ type: 'playbackEnded' });
  }

  noteRecords(mode: StreamingMode, classNames?: ReadonlySet<string>): void {
    this.#handle({ type: 'recordsShowMode', mode, classNames });
  }

  /** Called for each chunk with records of the running measurement. */
  handleRecords(): void {
    const { silence } = this.#device;
    this.#records.noteRecords(this.#canQuery && silence.value === 'ofAll');
    if (silence.value) this.#handle({ type: 'recordsAfterSilence' });
  }

  get isDataArriving(): boolean {
    const { silentMs, longestPauseMs } = this.#records;
    return this.#isMeasuring && silentMs < Math.max(MIN_SILENCE_MS, 2 * longestPauseMs);
  }

  async whileRestarting<T>(work: () => Promise<T>): Promise<T> {
    this.#handle({ type: 'ownRestartStarted' });
    try {
      return await work();
    } finally {
      this.#handle({ type: 'ownRestartEnded' });
    }
  }

  /**
   * Waits for the end of the measurement when STOP has no answer yet: on a slow line, many records come before it.
   * @returns whether the measurement has ended
   */
  async awaitEnd(): Promise<boolean> {
    const link = this.#current.value;
    const giveUpAt = performance.now() + MAX_STOP_DELAY_MS;
    const isArriving = () => this.#records.silentMs < MIN_SILENCE_MS && performance.now() < giveUpAt;
    const isWorthWaiting = () => this.#isMeasuring && (this.#isEnding || isArriving());
    if (isWorthWaiting())
      notify('Waiting for the instrument to stop. The connection is slow, and data is still arriving.');
    while (isWorthWaiting()) await sleep(STOP_CHECK_INTERVAL_MS);
    return !this.#isMeasuring && link === this.#current.value;
  }

  ask(isChangeReported = true): Promise<InstrumentActivity> {
    this.#query ??= this.#ask(isChangeReported).finally(() => {
      this.#query = undefined;
    });
    return this.#query;
  }

  async #ask(isChangeReported: boolean): Promise<InstrumentActivity> {
    const link = this.#current.value;
    const { changeCount } = this.#state;
    if (!link || link.type === 'FILE' || !this.#canQuery) return 'isSilent';
    const askedAt = performance.now();
    const answer = await queryActivity(link, () => this.#state.phase.name !== 'transparent');
    const isReplaced = answer === 'isReplaced'; // nobody has stopped the measurement
    const activity = isReplaced ? 'takesCommands' : answer;
    this.#queriedAt = performance.now();
    let hasRecords = this.#records.haveArrivedSince(askedAt);
    if (activity === 'takesCommands' && hasRecords && this.#isMeasuring) {
      await sleep(RECORDS_END_MS);
      hasRecords = this.#records.silentMs < RECORDS_END_MS / 2;
    }
    if (link !== this.#current.value) return activity;
    this.#isAnswering = activity !== 'isSilent';
    this.#handle({
      type: 'queryAnswered',
      activity,
      changeCount,
      hasRecords,
      isChangeReported: isChangeReported && !isReplaced,
    });
    return this.#isMeasuring ? 'measures' : activity;
  }

  get isListening(): boolean {
    const { phase } = this.#state;
    return phase.name !== 'restarting' && !isTransparent(phase);
  }

  onSent(bytes: Uint8Array): void {
    const command = this.#answers.onSent(bytes);
    if (command) this.#handle({ type: 'written', command });
  }

  onReceived(chunk: Uint8Array): void {
    const link = this.#current.value;
    if (!link || link.type === 'FILE') return;
    const isSerial = link.type === 'UART';
    const isExpectingText = this.#answers.isWaiting || this.#device.isRestarting.value;
    // The answer to a download is full of records. Those of a measurement are read elsewhere, but on a serial line
    // only the text between them shows that the instrument has restarted.
    const isBusy = link.dataExchanges > 0 || this.#state.phase.name === 'notFollowed';
    const isOfInterest = this.#isMeasuring ? isSerial : !isBusy;
    if (!isOfInterest && !isExpectingText) {
      this.#text = undefined;
      return;
    }
    this.#text ??= new TextBetweenRecords();
    const recordsBefore = this.#text.recordCount;
    const text = this.#text.read(chunk);
    const hasRecords = this.#text.recordCount > recordsBefore;
    if (text.length > 0) this.#readText(text);
    if (!hasRecords || this.#isMeasuring || isBusy) return;
    // These records can be the rest of a download. The query that follows shows whether the instrument is measuring.
    if (!link.lateAnswers.canBeData) this.#records.noteRecords(true);
    this.#handle({ type: 'unexpectedRecords', ...this.#reception });
  }

  get #isMeasuring(): boolean {
    return this.#state.phase.name === 'measuring';
  }

  get #isEnding(): boolean {
    const { phase } = this.#state;
    return phase.name === 'measuring' && phase.endSign !== undefined;
  }

  get #reception() {
    return {
      silentMs: this.#records.silentMs,
      longestPauseMs: this.#records.longestPauseMs,
      msSinceQuery: performance.now() - this.#queriedAt,
      isQuerying: this.#query !== undefined,
      isAnswering: this.#isAnswering,
      canQuery: this.#canQuery,
    };
  }

  #handle(event: ActivityEvent): void {
    const before = this.#state;
    const { state, effects } = transition(before, event);
    this.#state = state;
    if (state.phase !== before.phase || event.type === 'check') this.#setTimer();
    const isNewPhase = state.changeCount !== before.changeCount;
    if (isNewPhase && this.#device.mode.value !== null) this.#text = undefined;
    if (isNewPhase) {
      this.#records.reset();
      this.#restartTextLength = 0;
      clearTimeout(this.#restartTextTimer);
    }
    this.#publish(isNewPhase);
    for (const effect of effects) this.#carryOut(effect);
  }

  #setTimer(): void {
    clearTimeout(this.#timer);
    const delay = checkDelay(this.#state.phase);
    if (delay === undefined) return;
    this.#timer = setTimeout(() => this.#check(), delay);
  }

  #check(): void {
    // An instrument that restarts truncates its last record, which would hide the boot message.
    const { phase } = this.#state;
    const text = this.#text?.giveUpStalledRecord();
    if (text?.length) this.#readText(text);
    if (phase === this.#state.phase) this.#handle({ type: 'check', ...this.#reception });
  }

  #readText(text: Uint8Array): void {
    const canHaveBootMessage = this.#current.value?.type === 'UART';
    const isAfterRestart = canHaveBootMessage && this.#state.phase.name === 'restarting';
    for (const event of this.#answers.read(text, canHaveBootMessage)) this.#handle(event);
    if (isAfterRestart) this.#awaitEndOfText(text.length);
  }

  #awaitEndOfText(length: number): void {
    this.#restartTextLength += length;
    clearTimeout(this.#restartTextTimer);
    if (this.#restartTextLength < MIN_BOOT_TEXT_LENGTH) return;
    this.#restartTextTimer = setTimeout(() => this.#handle({ type: 'unknownText' }), BOOT_PAUSE_MS);
  }

  /** The boot message may have been damaged. An answer is as good a sign. */
  async #confirmRestart(): Promise<void> {
    const { changeCount } = this.#state;
    const activity = await this.ask();
    const isBack =
      activity === 'takesCommands' || (activity === 'isSilent' && (await this.ask()) === 'takesCommands');
    if (isBack && changeCount === this.#state.changeCount) this.#handle({ type: 'bootMessage' });
  }

  #publish(isNewPhase: boolean): void {
    const { mode, silence, isRestarting, isTransparent } = publicState(this.#state);
    if (isNewPhase) this.#device.mode.value = null; // views begin anew if one measurement follows another
    this.#device.silence.value = silence;
    this.#device.isRestarting.value = isRestarting;
    this.#device.isTransparent.value = isTransparent;
    this.#device.mode.value = mode;
  }

  #carryOut(effect: Effect): void {
    const ignoreClosedLink = () => {}; // link-loss.ts reports it
    if (effect === 'query') void this.ask().catch(ignoreClosedLink);
    else if (effect === 'confirmRestart') void this.#confirmRestart().catch(ignoreClosedLink);
    else if (effect === 'countRestart') this.#device.unexpectedRestarts.value++;
    else if ('warning' in effect) notify(effect.warning, { color: 'warning' });
    else notify(effect.notice);
  }
}
