import { TextBetweenRecords } from './text-between-records';

const decoder = new TextDecoder('latin1'); // one character for each byte
const answerEnd = /(?:\$PKRV,(?:OK|ERROR)\*[0-9A-F]{2}|OK|ERROR)\r\n$/;
/** Longer than any line of an answer. */
const MAX_LINE_LENGTH = 4096;
/** The longest text in a record is the instrument's configuration. */
const MAX_TEXT_RECORD_LENGTH = 4096;

const isReadable = (text: string): boolean => /^[\n\r -~]*$/.test(text);

/**
 * Finds the text in an instrument's data, and never returns a part of a record: "735" instead of "35" would be worse than
 * nothing. So once there are records, a line must be complete, and follow an intact record or another such line. Of any
 * other line, only the OK or ERROR at its end is returned: damaged data can come right before an answer, or hide its beginning.
 */
export class ReadableText {
  readonly #between = new TextBetweenRecords();
  #line = '';
  /** Whether `#line` contains everything since the last record or line. */
  #isWhole: boolean;
  /** Maximum length of the rest of the record in which the data may have begun. */
  #restLength: number;
  /** The last byte of the record directly before. */
  #lastByte: number | undefined;

  /** @param isSerial the data can begin within a record, and bytes can be damaged */
  constructor(private readonly isSerial: boolean) {
    this.#isWhole = !isSerial;
    this.#restLength = isSerial ? MAX_TEXT_RECORD_LENGTH : 0;
  }

  read(chunk: Uint8Array): string {
    let text = '';
    for (const part of this.#between.readParts(chunk)) {
      if (part instanceof Uint8Array) {
        if (this.isSerial && part[0] === this.#lastByte) this.#isWhole = false; // a bad line can repeat a byte
        this.#lastByte = undefined;
        text += this.#readText(decoder.decode(part));
      } else {
        this.#isWhole = part.isEndSure && this.#line === '';
        this.#line = '';
        this.#lastByte = part.lastByte;
      }
    }
    return text;
  }

  #readText(text: string): string {
    const hasRecords = this.#between.recordCount > 0;
    // A login or another device can wait for an answer in the middle of a line.
    if (!hasRecords && this.#isWhole && this.#line === '' && isReadable(text)) return text;
    let found = '';
    for (const piece of text.split(/(?<=\n)/)) {
      this.#line += piece;
      if (this.#line.endsWith(hasRecords ? '\r\n' : '\n')) {
        const line = this.#isWhole && isReadable(this.#line) ? this.#line : this.#endOfAnswer();
        found += line;
        this.#restLength = line === '' ? this.#restLength - this.#line.length : 0;
        this.#isWhole = line !== '' || (!hasRecords && this.#restLength <= 0);
        this.#line = '';
      } else if (this.#line.length > MAX_LINE_LENGTH) {
        this.#line = '';
        this.#isWhole = false;
      }
    }
    return found;
  }

  #endOfAnswer(): string {
    return answerEnd.exec(this.#line)?.[0] ?? '';
  }

  /** Called after a long pause. The rest of a truncated record will not arrive, but an answer may have followed the record. */
  endRecord(): string {
    if (this.#between.isRecordUnfinished) {
      this.#isWhole = false;
      this.#line = decoder.decode(this.#between.giveUpRecord());
    }
    if (this.#isWhole && isReadable(this.#line)) return '';
    const end = this.#endOfAnswer();
    this.#line = '';
    this.#isWhole = true;
    this.#restLength = 0;
    return end;
  }
}
