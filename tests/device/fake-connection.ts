import type { ConnectionDescriptor, StreamConnection } from '../../src/device';

const encoder = new TextEncoder();
export const bytesOf = (text: string) => encoder.encode(text);
export const textOf = (bytes: Uint8Array) => new TextDecoder().decode(bytes);

/** An open connection without an instrument: the test supplies the received data, and reads the written data. */
export class FakeConnection implements StreamConnection {
  readonly written: string[] = [];
  /** Returns the answer to a written text. The test can replace this function at any time. */
  answer: (text: string) => string | undefined = () => undefined;
  /** The error with which the next write fails. */
  writeFailure: Error | undefined;
  disconnectFailure: Error | undefined;
  isClosed = false;
  #source!: ReadableStreamDefaultController<Uint8Array>;
  #listener: (() => unknown) | undefined;

  readonly readable = new ReadableStream<Uint8Array>({
    start: (controller) => void (this.#source = controller),
  });
  readonly writable = new WritableStream<Uint8Array>({
    write: (bytes) => {
      if (this.writeFailure) throw this.writeFailure;
      const text = textOf(bytes);
      this.written.push(text);
      const reply = this.answer(text);
      if (reply !== undefined) this.receive(reply);
    },
  });

  receive(data: string | Uint8Array): void {
    this.#source.enqueue(typeof data === 'string' ? bytesOf(data) : data);
  }

  /** Closes the connection from the other end. */
  drop(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    try {
      this.#source.close();
    } catch {
      // already canceled
    }
    setTimeout(() => this.#listener?.());
  }

  async reconnect(): Promise<StreamConnection> {
    return new FakeConnection();
  }

  async disconnect(): Promise<void> {
    this.drop();
    if (this.disconnectFailure) throw this.disconnectFailure;
  }

  setDisconnectListener(listener: () => unknown): void {
    this.#listener = listener;
  }

  removeDisconnectListener(): void {
    this.#listener = undefined;
  }

  get descriptor(): ConnectionDescriptor {
    return {
      type: 'NETWORK',
      connectOptions: { host: 'fake', useUdpData: false, isTalvane: true },
      commandConnection: this,
      disconnectAll: () => this.disconnect(),
    };
  }
}
