/*
 * Offers serial ports to the page through channels to the host. A port request has its own
 * channel, and its answer becomes a port object that the service keeps under its portId. Opening
 * that port creates a PortLink on a further channel, and the port hands out the link's streams
 * until the link ends. If the device is lost, the port dispatches 'disconnect', and the service
 * dispatches it again for its own listeners.
 */
import type {
  SerialOptions,
  SerialPort,
  SerialPortEntry,
  SerialPortInfo,
  SerialService,
} from '../bridge-types';
import type { ChannelMultiplexer } from '../channel-multiplexer';
import { PortLink } from './port-link';

/** The host's serial ports, with the interface that a browser has for its own ports. */
export function createSerialService(multiplexer: ChannelMultiplexer): SerialService {
  return new HostSerialService(multiplexer);
}

class HostSerialService extends EventTarget implements SerialService {
  ondisconnect: ((event: Event) => void) | null = null;
  /**
   * Starts empty and only grows: it holds the ports that the user has chosen since the page was
   * loaded, including those whose device was lost later.
   */
  readonly #ports = new Map<string, HostSerialPort>();
  readonly #multiplexer: ChannelMultiplexer;

  constructor(multiplexer: ChannelMultiplexer) {
    super();
    this.#multiplexer = multiplexer;
    // The handler is looked up when the event occurs, so the page can set or replace it at any
    // time.
    this.addEventListener('disconnect', (event) => this.ondisconnect?.(event));
  }

  requestPort(): Promise<SerialPort> {
    return new Promise((resolve, reject) => {
      const request = this.#multiplexer.open('portRequest');
      const fail = () => reject(new DOMException('No port selected by the user.', 'NotFoundError'));
      request.onMessage = ([, entry]) => (entry ? resolve(this.#getPort(entry)) : fail());
      // A close after an answer changes nothing, because the promise is already settled.
      request.onClose = fail;
    });
  }

  getPorts(): Promise<SerialPort[]> {
    return Promise.resolve([...this.#ports.values()]);
  }

  /** Returns the same object for the same device each time, as a browser does. */
  #getPort(entry: SerialPortEntry): SerialPort {
    const known = this.#ports.get(entry.portId);
    if (known) return known;
    const port = new HostSerialPort(this.#multiplexer, entry);
    port.addEventListener('disconnect', () => this.#dispatchDisconnect(port));
    this.#ports.set(entry.portId, port);
    return port;
  }

  /** In a browser, the port's event bubbles up to the service and keeps its target. */
  #dispatchDisconnect(port: SerialPort): void {
    // The own property hides the event's built-in target, which would be the service itself.
    this.dispatchEvent(Object.defineProperty(new Event('disconnect'), 'target', { value: port }));
  }
}

class HostSerialPort extends EventTarget implements SerialPort {
  readonly #multiplexer: ChannelMultiplexer;
  readonly #entry: SerialPortEntry & SerialPortInfo;
  #link: PortLink | undefined;

  constructor(multiplexer: ChannelMultiplexer, entry: SerialPortEntry & SerialPortInfo) {
    super();
    this.#multiplexer = multiplexer;
    this.#entry = entry;
  }

  get readable(): ReadableStream<Uint8Array> | null {
    return this.#link?.readable ?? null;
  }

  get writable(): WritableStream<Uint8Array> | null {
    return this.#link?.writable ?? null;
  }

  getInfo(): SerialPortInfo {
    // Copies these fields only, so the page doesn't get to see the portId.
    const { usbVendorId, usbProductId, serialNumber } = this.#entry;
    return { usbVendorId, usbProductId, serialNumber };
  }

  async open(options: SerialOptions): Promise<void> {
    if (this.#link) throw new DOMException('The port is already open.', 'InvalidStateError');
    // The link is set before the host answers, so a second open() in the meantime is refused.
    this.#link = new PortLink(this.#multiplexer.open('serial'), (isLost) => {
      // Cleared before the event, so that a 'disconnect' listener finds the streams null and can
      // open the port again. A failed opening also ends here, without an event.
      this.#link = undefined;
      if (isLost) this.dispatchEvent(new Event('disconnect'));
    });
    await this.#link.open(this.#entry.portId, options);
  }

  async close(): Promise<void> {
    if (!this.#link) throw new DOMException('The port is already closed.', 'InvalidStateError');
    await this.#link.close();
  }
}
