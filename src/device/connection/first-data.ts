import { sleep } from '../../core';
import { RecordCutter, soundHeaders, type Framing } from '../../records';
import { bootBanner } from '../text/restart';
import type { Device } from '../types';

const LISTEN_MS = 10_000;
const CHECK_MS = 100;
/** An instrument only sends this many bytes without a record header as answers, or as its boot message. */
const FOREIGN_BYTES = 1024;
/** The check ends after this time without data: the device can then be asked. */
const SILENCE_MS = 3000;
const BANNER_LENGTH = 64;

/** Recognizes a record by its header alone: a whole spectrum takes seconds on a slow line. */
const headersAlone: Framing = {
  ...soundHeaders,
  recordLength: (bytes, start) =>
    soundHeaders.recordLength(bytes, start) > 0 ? soundHeaders.headerLength(bytes, start) : -1,
};

/** Checks the data of a new serial line for 10 s: a ship has many ports, and most of them have another device. */
export class FirstData {
  readonly #startedAt = performance.now();
  #receivedAt = this.#startedAt;
  #byteCount = 0;
  /** A record has arrived: the instrument is measuring. */
  hasRecord = false;
  #hasBooted = false;
  #hasEnded = false;

  constructor(device: Device) {
    const reader = device.getMainReadStream().readStream.getReader();
    const end = () => void reader.cancel().catch(() => {});
    const timer = setTimeout(end, LISTEN_MS);
    void this.#listen(reader).finally(() => {
      clearTimeout(timer);
      this.#hasEnded = true;
      end();
    });
  }

  /**
   * Whether another device sends the data. Waits until this is certain: the port can have been opened in the middle
   * of a long record.
   * @param isUnanswered the device has not answered a question, so no long record is expected
   */
  async isForeign(isUnanswered = false): Promise<boolean> {
    for (;;) {
      const hasEnough = this.#byteCount >= FOREIGN_BYTES;
      if (this.#isTalvane) return false;
      if (this.#hasEnded) return hasEnough;
      if (performance.now() - this.#receivedAt > SILENCE_MS) return false;
      if (isUnanswered && hasEnough) return true;
      await sleep(CHECK_MS);
    }
  }

  get #isTalvane(): boolean {
    return this.hasRecord || this.#hasBooted;
  }

  async #listen(reader: ReadableStreamDefaultReader<Uint8Array>): Promise<void> {
    const cutter = new RecordCutter(headersAlone);
    const decoder = new TextDecoder('latin1');
    let text = '';
    while (!this.#isTalvane) {
      const { done, value } = await reader.read();
      if (done) return;
      this.#byteCount += value.length;
      this.#receivedAt = performance.now();
      cutter.add(value);
      text = text.slice(-BANNER_LENGTH) + decoder.decode(value);
      this.hasRecord = cutter.next();
      this.#hasBooted = bootBanner.test(text);
    }
  }
}
