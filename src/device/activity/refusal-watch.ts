import { refusedError } from '../link/errors';
import { TextBetweenRecords } from './text-between-records';

/** An instrument that refuses a command does so within its first 16 KB of output. */
const WATCHED_BYTES = 16 * 1024;
const refusal = /ERROR\r\n/;
const decoder = new TextDecoder('latin1');

/**
 * An instrument that measures refuses a download amid its records, which would pass for the recording: nobody could
 * stop it until that has its length. What an instrument sends when it is asked for data begins otherwise.
 */
export class RefusalWatch {
  readonly #between = new TextBetweenRecords();
  #text = '';
  #watchedBytes = 0;

  /** Fails where the chunk brings the refusal. */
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
