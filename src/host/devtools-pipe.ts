import type { Readable, Writable } from 'node:stream';

interface Answer {
  id?: number;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

interface Request {
  resolve: (result: never) => void;
  reject: (error: Error) => void;
}

/** The browser's remote control: JSON messages, each terminated by a zero byte. */
export class DevtoolsPipe {
  onEvent: (method: string, params: never) => void = () => {};
  /** True until the browser has sent its first message. */
  isSilent = true;
  readonly #requests = new Map<number, Request>();
  readonly #input: Writable;
  #lastId = 0;
  #received = '';

  constructor(input: Writable, output: Readable) {
    this.#input = input;
    input.on('error', () => {}); // the browser has ended, which its process reports
    output.setEncoding('utf8').on('data', (text: string) => this.#receive(text));
  }

  /** Never settles if the browser ends first. */
  send<Result>(method: string, params: object = {}, sessionId?: string): Promise<Result> {
    const id = ++this.#lastId;
    this.#input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    return new Promise<Result>((resolve, reject) => this.#requests.set(id, { resolve, reject }));
  }

  #receive(text: string): void {
    this.isSilent = false;
    const messages = (this.#received + text).split('\0');
    this.#received = messages.pop()!;
    for (const message of messages) this.#handle(JSON.parse(message) as Answer);
  }

  #handle({ id, method, params, result, error }: Answer): void {
    if (id === undefined) {
      this.onEvent(method!, params as never);
      return;
    }
    const request = this.#requests.get(id);
    this.#requests.delete(id);
    if (error) request?.reject(new Error(error.message));
    else request?.resolve(result as never);
  }
}
