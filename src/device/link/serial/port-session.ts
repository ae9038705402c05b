import { sleep, withTimeout } from '../../../core';
import type { SerialPort } from '../../../host/bridge-types';

const STREAMS_LIMIT_MS = 1500;
const STREAMS_CHECK_MS = 50;
/** Maximum time for each step of closing a port. */
const STEP_LIMIT_MS = 2000;
/** Time after closing during which the system may still block the port. */
const PAUSE_AFTER_CLOSE_MS = 1000;

async function waitUntil(condition: () => boolean): Promise<void> {
  for (let waited = 0; !condition() && waited < STREAMS_LIMIT_MS; waited += STREAMS_CHECK_MS) {
    await sleep(STREAMS_CHECK_MS);
  }
}

async function attempt(what: string, action: () => Promise<unknown>): Promise<void> {
  try {
    await withTimeout(STEP_LIMIT_MS, action());
  } catch (error) {
    console.log(`${what} failed`, error);
  }
}

/** Closes a port in any state. */
export async function closePort(port: SerialPort): Promise<void> {
  if (!port.readable && !port.writable) return; // unplugged
  await waitUntil(() => !port.readable?.locked && !port.writable?.locked);
  await attempt('Cancelling the serial reader', async () => port.readable?.cancel('disconnect'));
  await attempt('Closing the serial writer', async () => port.writable?.close()); // sends the remaining data
  await attempt('Closing the serial port', () => port.close());
  await waitUntil(() => !port.readable && !port.writable);
}

/** An open serial port, from opening to closing. */
export class PortSession {
  readonly port: SerialPort;
  #listener: (() => unknown) | undefined;
  #closing: Promise<void> | undefined;

  constructor(port: SerialPort) {
    this.port = port;
    port.addEventListener('disconnect', this.#handleRemoval);
  }

  readonly #handleRemoval = () => void this.close();

  /** Sets the only listener. It is called once at the end for any reason, even if the end has already happened. */
  setListener(listener: (() => unknown) | undefined): void {
    this.#listener = listener;
    if (this.#closing && listener) setTimeout(listener);
  }

  /** Resolves when the port can be opened again. Never rejects. */
  close(): Promise<void> {
    return (this.#closing ??= this.#close());
  }

  async #close(): Promise<void> {
    this.port.removeEventListener('disconnect', this.#handleRemoval);
    await sleep(0); // lets all received data be read first
    this.#listener?.(); // the listener releases the streams, without which the port can't be closed
    await closePort(this.port);
    await sleep(PAUSE_AFTER_CLOSE_MS);
  }
}
