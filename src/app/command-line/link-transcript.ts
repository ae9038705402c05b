import { isPrintableByte, SecretMasker } from '../../core';
import { ReadableText, type CopyReader } from '../../device';
import { classifyUploadCommand, classifyWrittenCommand } from './classification';
import type { CommandLineEntryType } from './history';
import { LoginLines } from './login-lines';

interface Log {
  addLines(text: string, type: CommandLineEntryType): void;
  closeLine(): void;
}

const BINARY_NOTICE = '<binary data>';
/** The rest of a record doesn't arrive after two such pauses. Two, because a busy page reads its data late. */
const PAUSE_MS = 1000;
const refusal = /^(?:\$PKRV,)?ERROR/;
/** A command is refused within this number of bytes, even during a measurement. */
const MAX_REFUSAL_POSITION = 16 * 1024;
const ascii = new TextDecoder('latin1');

/**
 * Writes the data of one command connection to the log. Bulk data in either direction is replaced
 * by a label, and credentials by asterisks.
 */
export class LinkTranscript {
  readonly #log: Log;
  readonly #inputMasker = new SecretMasker();
  readonly #outputMasker = new SecretMasker();
  readonly #login: LoginLines;
  #text: ReadableText;
  #pause: ReturnType<typeof setTimeout> | undefined;
  #isInputPaused = false;
  /** No text has followed the command that paused the input. */
  #canBeRefused = false;
  /** Received since a command that transfers a file or a log. Undefined after any other command. */
  #transferredBytes: number | undefined;
  #isOutputPaused = false;
  #isInBinaryRun = false;
  /** The label of an upload that the instrument has not acknowledged yet. */
  #awaitedUpload: string | undefined;

  /** @param canBeginInRecord the first data can be the rest of a record, as on a serial line */
  constructor(log: Log, login: LoginLines, canBeginInRecord: boolean) {
    this.#log = log;
    this.#login = login;
    this.#text = new ReadableText(canBeginInRecord);
  }

  follow(input: CopyReader, output: CopyReader): void {
    this.#awaitPause(); // a line that is silent from the beginning has not begun within a record
    void this.#readAll(
      input,
      (chunk) => this.#takeInput(chunk),
      'done with reader',
      'Disconnected input',
    ).finally(() => clearTimeout(this.#pause));
    void this.#readAll(output, (chunk) => this.#takeOutput(chunk), 'done with writer', 'Disconnected output');
  }

  /** Called with each assembled line, since an acknowledgement can arrive in pieces. */
  onLine(line: string): void {
    const text = line.toLowerCase();
    if (this.#awaitedUpload !== undefined && text.includes('ack')) {
      this.#isOutputPaused = true;
      this.#log.addLines(`<${this.#awaitedUpload} data>`, 'OUTPUT');
      this.#awaitedUpload = undefined;
    } else if (this.#isOutputPaused && text.includes('ok')) {
      this.#isOutputPaused = false;
    }
  }

  /** The page's handler for unhandled rejections reports a failure of the stream. */
  async #readAll(
    { readStream }: CopyReader,
    take: (chunk: Uint8Array) => void,
    reason: string,
    note: string,
  ): Promise<void> {
    const reader = readStream.getReader();
    try {
      for (;;) {
        const { done, value } = await reader.read();
        if (done) break;
        take(value);
      }
    } finally {
      await reader.cancel(reason).then(
        () => this.#log.addLines(`${note}\r\n`, 'META'),
        () => undefined,
      );
    }
  }

  #takeInput(chunk: Uint8Array): void {
    this.#awaitPause();
    if (this.#isInTransfer(chunk)) return; // reading it would halve the speed of a download
    const text = this.#text.read(chunk);
    const isBinary = !chunk.every(isPrintableByte);
    if (!isBinary && !this.#isInputPaused) this.#login.takeAnswer(ascii.decode(chunk));
    this.#showInput(text);
    if (this.#isInputPaused) return;
    if (isBinary && !this.#isInBinaryRun && text === '') this.#log.addLines(`${BINARY_NOTICE}\r\n`, 'INPUT');
    this.#isInBinaryRun = isBinary;
  }

  #isInTransfer({ length }: Uint8Array): boolean {
    if (!this.#isInputPaused || this.#transferredBytes === undefined) return false;
    this.#transferredBytes += length;
    return this.#transferredBytes > MAX_REFUSAL_POSITION;
  }

  #awaitPause(isFirst = true): void {
    clearTimeout(this.#pause);
    this.#pause = setTimeout(() => {
      if (isFirst) this.#awaitPause(false);
      else this.#showInput(this.#text.endRecord());
    }, PAUSE_MS);
  }

  #showInput(text: string): void {
    if (text === '') return;
    if (this.#canBeRefused && refusal.test(text)) {
      this.#isInputPaused = false;
      this.#transferredBytes = undefined;
    }
    this.#canBeRefused = false;
    if (this.#isInputPaused) return;
    if (this.#isInBinaryRun) this.#log.closeLine();
    this.#log.addLines(this.#inputMasker.mask(text), 'INPUT');
  }

  #takeOutput(chunk: Uint8Array): void {
    if (this.#isOutputPaused) return;
    if (!chunk.every(isPrintableByte)) {
      if (!this.#isInBinaryRun) this.#log.addLines(BINARY_NOTICE, 'INPUT');
      this.#isInBinaryRun = true;
      return;
    }
    const text = this.#outputMasker.mask(this.#login.mask(ascii.decode(chunk)));
    if (text === '') return; // waits for the rest of the line, which can contain a secret
    this.#inputMasker.request = text;
    this.#log.addLines(text, 'OUTPUT');

    const written = classifyWrittenCommand(text);
    this.#isInputPaused = this.#canBeRefused = written.isPauseCommand;
    if (this.#transferredBytes) this.#text = new ReadableText(false); // the transfer is over
    this.#transferredBytes = written.isTransfer ? 0 : undefined;
    if (written.isPauseCommand) this.#log.addLines(`<${written.commandLabel} data>`, 'INPUT');
    const upload = classifyUploadCommand(text);
    this.#awaitedUpload = upload.isPauseCommand ? upload.commandLabel : undefined;
    this.#isInBinaryRun = false;
  }
}
