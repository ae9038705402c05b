import { withTimeout } from '../../../core';
import type { SerialPort, SerialPortEntry, SerialService } from '../../../host/bridge-types';

const LIST_TIMEOUT_MS = 1000;

function serialService(): SerialService {
  const service = globalThis.navigator?.serial;
  if (!service) throw new Error('This browser does not support serial ports');
  return service;
}

/** Returns a port that the user has chosen before, by its USB serial number. */
async function findGrantedPort(serialNumber: string): Promise<SerialPort | undefined> {
  const ports = await serialService().getPorts();
  return ports.find((port) => port.getInfo().serialNumber === serialNumber);
}

/** The desktop application shows its own list of ports. A browser shows its own dialog. */
export function createPortChoice(isDesktopShell: boolean) {
  /** The port request that belongs to the list. The user's choice completes it; a new list ends it without a port. */
  let request: Promise<SerialPort> | undefined;

  let listing: Promise<SerialPortEntry[]> | undefined;
  /** A second call returns the result of the first, since a new list would end the first request. */
  function list(): Promise<SerialPortEntry[]> {
    listing ??= askForList().finally(() => {
      listing = undefined;
    });
    return listing;
  }

  async function askForList(): Promise<SerialPortEntry[]> {
    const bridge = globalThis.eventBridge;
    if (!isDesktopShell || !bridge)
      throw new Error('Serial ports can be listed only in the desktop application');
    let removeListener = () => {};
    const listed = new Promise<SerialPortEntry[]>((resolve) => {
      removeListener = bridge.on('uart-list', (_event, ports) => resolve(ports));
    });
    const asked = serialService().requestPort();
    request = asked;
    const forget = () => {
      if (request === asked) request = undefined;
    };
    asked.then(forget, forget);
    try {
      return await withTimeout(LIST_TIMEOUT_MS, listed);
    } finally {
      removeListener();
    }
  }

  async function choose(portId: string): Promise<SerialPort> {
    if (listing || !request) await list();
    const chosen = request!;
    globalThis.eventBridge!.send('uart-selected', portId);
    return chosen;
  }

  return {
    list,
    choose,
    /** Shows the browser's own dialog. */
    select: () => serialService().requestPort(),
    cancel() {
      if (!isDesktopShell) throw new Error('Serial ports can be listed only in the desktop application');
      globalThis.eventBridge?.send('uart-selected', '');
    },
    async findBySerialNumber(serialNumber: string): Promise<SerialPort> {
      const entry = isDesktopShell
        ? (await list()).find((port) => port.serialNumber === serialNumber)
        : undefined;
      const port = entry ? await choose(entry.portId) : await findGrantedPort(serialNumber);
      if (!port) throw new Error('Port is not found');
      return port;
    },
  };
}
