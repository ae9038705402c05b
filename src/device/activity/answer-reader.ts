import { answerEndPattern } from '../../basics';
import { effectOfCommand, isSentence, type CommandEffect } from '../text/command-effects';
import { bootBanner } from '../text/restart';
import type { ActivityEvent } from './activity-state';

/** Every command line that has an effect is shorter. */
const MAX_COMMAND_LENGTH = 256;
const MAX_TEXT_LENGTH = 256;
const answer = answerEndPattern('anywhere');

const decoder = new TextDecoder('latin1'); // one character for each byte

/** Finds boot messages and the answers to commands in the text that an instrument sends. */
export class AnswerReader {
  #command: CommandEffect | undefined;
  #text = '';
  /** A command may be written while the boot message arrives, so this text is separate. */
  #bootText = '';

  /** A command that has an effect has not been answered yet. */
  get isWaiting(): boolean {
    return this.#command !== undefined;
  }

  /** Returns the effect that the written line has if it is accepted. */
  onSent(bytes: Uint8Array): CommandEffect | undefined {
    const line = bytes.length <= MAX_COMMAND_LENGTH ? decoder.decode(bytes) : '';
    if (isSentence(line)) return undefined; // it gets no answer: the next answer belongs to the previous command
    this.#command = effectOfCommand(line);
    this.#text = '';
    return this.#command;
  }

  read(bytes: Uint8Array, canHaveBootMessage: boolean): ActivityEvent[] {
    const text = decoder.decode(bytes);
    const events: ActivityEvent[] = [];
    if (canHaveBootMessage && this.#hasBootMessage(text)) {
      this.forget();
      events.push({ type: 'bootMessage' });
    }
    if (!this.#command) return events;
    this.#text = (this.#text + text).slice(-MAX_TEXT_LENGTH);
    const reply = answer.exec(this.#text)?.[1];
    if (!reply) return events;
    events.push(reply === 'OK' ? { type: 'accepted', command: this.#command } : { type: 'refused' });
    this.#command = undefined;
    return events;
  }

  #hasBootMessage(text: string): boolean {
    const all = this.#bootText + text;
    const isFound = bootBanner.test(all);
    this.#bootText = isFound ? '' : all.slice(-MAX_TEXT_LENGTH);
    return isFound;
  }

  forget(): void {
    this.#command = undefined;
    this.#text = '';
    this.#bootText = '';
  }
}
