import { isPrintableByte, SecretMasker } from '../../core';
import type { CopyReader } from '../../device';
import { classifyUploadCommand, classifyWrittenCommand, endsWithOkLine } from './classification';
import type { CommandLineEntryType } from './history';
import { LoginLines } from './login-lines';

interface Log {
  addLines(text: string, type: CommandLineEntryType): void;
  closeLine(): void;
}

const BINARY_NOTICE = '<binary data>';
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
  #isInputPaused = false;
  #isOutputPaused = false;
  #isInBinaryRun = false;
  /** The label of an upload that the instrument has not acknowledged yet. */
  #awaitedUpload: string | undefined;

  constructor(log: Log, login: LoginLines) {
    this.#log = log;
    this.#login = login;
  }

  follow(input: CopyReader, output: CopyReader): void {
    void this.#readAll(input, (chunk) => this.#takeInput(chunk), 'done with reader', 'Disconnected input');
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
    if (this.#isInputPaused) return;
    if (this.#isInBinaryRun) this.#log.closeLine();
    if (chunk.every(isPrintableByte)) {
      const text = ascii.decode(chunk);
      this.#isInBinaryRun = false;
      this.#login.takeAnswer(text);
      this.#log.addLines(this.#inputMasker.mask(text), 'INPUT');
    } else if (endsWithOkLine(chunk)) {
      this.#isInBinaryRun = false;
      this.#log.closeLine();
      this.#log.addLines('OK\r\n', 'INPUT');
    } else if (!this.#isInBinaryRun) {
      this.#log.addLines(`${BINARY_NOTICE}\r\n`, 'INPUT');
      this.#isInBinaryRun = true;
    }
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
    this.#isInputPaused = written.isPauseCommand;
    if (written.isPauseCommand) this.#log.addLines(`<${written.commandLabel} data>`, 'INPUT');
    const upload = classifyUploadCommand(text);
    this.#awaitedUpload = upload.isPauseCommand ? upload.commandLabel : undefined;
    this.#isInBinaryRun = false;
  }
}
