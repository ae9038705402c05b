import { answerEndPattern } from '../../basics';
import { refusedError } from '../errors';
import { TextBetweenRecords } from './text-between-records';

/** An instrument that refuses a command does so within its first 16 KB of output. */
const WATCHED_BYTES = 16 * 1024;
const refusal = answerEndPattern('anywhere', ['ERROR']);
const decoder = new TextDecoder('latin1');

/**
 * A measuring instrument refuses a download in the middle of its records. These would be treated as the recording, and the
 * download could not be stopped until they reach its length. Real recorder data never begins with such a refusal.
 */
export class RefusalWatch {
  readonly #between = new TextBetweenRecords();
  #text = '';
  #watchedBytes = 0;

  /** Throws an error if the chunk contains the refusal. */
  read(chunk: Uint8Array): void {
    if (this.#watchedBytes >= WATCHED_BYTES) return;
    const watched = chunk.subarray(0, WATCHED_BYTES - this.#watchedBytes);
    this.#watchedBytes += watched.length;
    this.#text += decoder.decode(this.#between.read(watched));
    if (this.#between.recordCount > 0 && refusal.test(this.#text)) {
      throw refusedError('The instrument has started measuring');
    }
  }
}
