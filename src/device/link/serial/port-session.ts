import { sleep, withTimeout } from '../../../core';
import type { SerialPort } from '../../../host/bridge-types';

const STREAMS_LIMIT_MS = 1500;
const STREAMS_CHECK_MS = 50;
/** A step of the closing that takes longer is left behind. */
const STEP_LIMIT_MS = 2000;
/** Until then the system may still hold the port. */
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

/** Closes a port whatever state it is in. */
export async function closePort(port: SerialPort): Promise<void> {
  if (!port.readable && !port.writable) return; // unplugged
  await waitUntil(() => !port.readable?.locked && !port.writable?.locked);
  await attempt('Cancelling the serial reader', async () => port.readable?.cancel('disconnect'));
  await attempt('Closing the serial writer', async () => port.writable?.close()); // sends what still waits
  await attempt('Closing the serial port', () => port.close());
  await waitUntil(() => !port.readable && !port.writable);
}

/** A serial port from its opening to its end. */
export class PortSession {
  readonly port: SerialPort;
  #listener: (() => unknown) | undefined;
  #closing: Promise<void> | undefined;

  constructor(port: SerialPort) {
    this.port = port;
    port.addEventListener('disconnect', this.#handleRemoval);
  }

  readonly #handleRemoval = () => void this.close();

  /** The one listener hears of the end once, whoever brought it about, and also of one that is past. */
  setListener(listener: (() => unknown) | undefined): void {
    this.#listener = listener;
    if (this.#closing && listener) setTimeout(listener);
  }

  /** Settles when the port can be opened again. Never fails. */
  close(): Promise<void> {
    return (this.#closing ??= this.#close());
  }

  async #close(): Promise<void> {
    this.port.removeEventListener('disconnect', this.#handleRemoval);
    await sleep(0); // by then everything that had arrived has been read
    this.#listener?.(); // whoever listens lets go of the streams; the port cannot close before
    await closePort(this.port);
    await sleep(PAUSE_AFTER_CLOSE_MS);
  }
}
