import { errorOfKind, sleep } from '../../../core';
import type { StreamConnection } from '../../types';
import { notConnectedError } from '../../errors';
import { createSocket, type Socket, type SocketKind } from './sockets';

const QUEUE_BYTES = 16 * 1024 * 1024;
/** Maximum time to open a connection. If no device has the address, the system would wait for minutes. */
const OPEN_LIMIT_MS = 5000;
/** Pause before a reconnect, so that the instrument notices the end of the old socket first. */
const PAUSE_BEFORE_RECONNECT_MS = 50;

interface NetworkConnector {
  /** Closes the connector's previous connection, and opens a new one. */
  connect(host: string, port: number, signal?: AbortSignal): Promise<StreamConnection>;
  disconnect(): Promise<void>;
}

/** Returns the received bytes of a socket as a stream. A slow reader slows down the sender. */
function createReadable(socket: Socket, onCancel: () => void) {
  let controller: ReadableStreamDefaultController<Uint8Array>;
  let isPaused = false;
  const stream = new ReadableStream<Uint8Array>(
    {
      start: (created) => {
        controller = created;
      },
      pull() {
        if (isPaused && (controller.desiredSize ?? 0) > QUEUE_BYTES / 2) {
          isPaused = false;
          socket.resume();
        }
      },
      cancel: onCancel,
    },
    new ByteLengthQueuingStrategy({ highWaterMark: QUEUE_BYTES }),
  );
  return {
    stream,
    add(bytes: Uint8Array) {
      const room = controller.desiredSize ?? 0;
      if (room < bytes.byteLength) {
        console.warn(
          `read stream Network has no room for more data, remaining space ${room} vs ${bytes.byteLength}`,
        );
        return;
      }
      controller.enqueue(bytes);
      if (!isPaused && room < QUEUE_BYTES / 4) {
        isPaused = true;
        socket.pause();
      }
    },
    end() {
      try {
        controller.close();
      } catch {
        // the reader has canceled the stream
      }
    },
  };
}

/** One socket, from the first attempt to its end. */
class Session {
  readonly readable: ReadableStream<Uint8Array>;
  readonly writable: WritableStream<Uint8Array>;
  readonly #received: ReturnType<typeof createReadable>;
  readonly #socket: Socket;
  #isClosed = false;
  #rejectOpening: ((reason: Error) => void) | undefined;
  #listener: (() => unknown) | undefined;

  constructor(kind: SocketKind) {
    this.#socket = createSocket(kind);
    this.#received = createReadable(this.#socket, () => {
      console.log('Read stream is cancelled / closed ');
      this.close();
    });
    this.readable = this.#received.stream;
    this.writable = new WritableStream<Uint8Array>(
      {
        write: async (bytes) => {
          if (this.#isClosed) throw notConnectedError(`${kind.toUpperCase()} socket is not connected`);
          await this.#socket.write(bytes);
        },
        close: () => {
          console.log('Write stream is closed');
          this.close();
        },
        abort: (reason) => console.log('Sink error:', reason),
      },
      new CountQueuingStrategy({ highWaterMark: 1 }), // each chunk is sent after the previous one was accepted
    );
  }

  async open(host: string, port: number, signal?: AbortSignal): Promise<void> {
    const abort = () => this.close(errorOfKind('AbortError', 'Connect is aborted by user'));
    signal?.addEventListener('abort', abort, { once: true });
    const limit = setTimeout(
      () => this.close(errorOfKind('TimeoutError', `${host} does not respond`)),
      OPEN_LIMIT_MS,
    );
    try {
      await new Promise<void>((resolve, reject) => {
        this.#rejectOpening = reject;
        if (signal?.aborted) return abort();
        this.#socket.listen(
          (bytes) => this.#received.add(bytes),
          (error) => this.close(error),
        );
        this.#socket.connect(port, host, resolve);
      });
    } finally {
      clearTimeout(limit);
      this.#rejectOpening = undefined;
      signal?.removeEventListener('abort', abort);
    }
  }

  close(reason?: Error): void {
    if (this.#isClosed) return;
    this.#isClosed = true;
    if (this.#rejectOpening) this.#rejectOpening(reason ?? new Error('The connection was closed'));
    else if (reason) console.error('The connection failed', reason);
    try {
      this.#socket.close();
    } catch (error) {
      console.error('Closing the socket failed', error);
    }
    this.#received.end();
    setTimeout(() => this.#listener?.()); // delayed, so that all received data is read first
  }

  /** Sets the only listener. It is called once at the end for any reason, even if the end has already happened. */
  setListener(listener: (() => unknown) | undefined): void {
    this.#listener = listener;
    if (this.#isClosed && listener) setTimeout(listener);
  }

  get isClosed(): boolean {
    return this.#isClosed;
  }
}

export function createNetworkConnector(kind: SocketKind): NetworkConnector {
  if (kind !== 'tcp' && kind !== 'udp') throw new Error('Unknown protocol');
  let session: Session | undefined;

  async function connect(host: string, port: number, signal?: AbortSignal): Promise<StreamConnection> {
    if (session && !session.isClosed) {
      session.close();
      await sleep(PAUSE_BEFORE_RECONNECT_MS);
    }
    const opened = new Session(kind);
    session = opened;
    await opened.open(host, port, signal);
    return {
      readable: opened.readable,
      writable: opened.writable,
      reconnect: (again) => connect(host, port, again),
      disconnect: async () => opened.close(),
      setDisconnectListener: (listener) => opened.setListener(listener),
      removeDisconnectListener: () => opened.setListener(undefined),
    };
  }

  return { connect, disconnect: async () => session?.close() };
}
