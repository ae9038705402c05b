import type { ConnectionDescriptor, StreamConnection } from '../../src/device';

const encoder = new TextEncoder();
export const bytesOf = (text: string) => encoder.encode(text);
export const textOf = (bytes: Uint8Array) => new TextDecoder().decode(bytes);

/** An open link without an instrument: the test says what arrives, and sees what is written. */
export class FakeConnection implements StreamConnection {
  readonly written: string[] = [];
  /** Answers what is written; the test may replace it at any time. */
  answer: (text: string) => string | undefined = () => undefined;
  /** What the next write fails with. */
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

  /** The other side is gone. */
  drop(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    try {
      this.#source.close();
    } catch {
      // cancelled already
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
