import { withTimeout } from '../../../core';
import type { SerialPort, SerialPortEntry, SerialService } from '../../../host/bridge-types';

const LIST_TIMEOUT_MS = 1000;

function serialService(): SerialService {
  const service = globalThis.navigator?.serial;
  if (!service) throw new Error('This browser does not support serial ports');
  return service;
}

/** The ports that the user has already chosen once, by USB serial number. */
async function findGrantedPort(serialNumber: string): Promise<SerialPort | undefined> {
  const ports = await serialService().getPorts();
  return ports.find((port) => port.getInfo().serialNumber === serialNumber);
}

/** The desktop program lists the ports for a dialog of ours; a browser shows its own. */
export function createPortChoice(isDesktopShell: boolean) {
  /** Asked for with the list and answered by the choice. Any other listing ends it without a port. */
  let request: Promise<SerialPort> | undefined;

  let listing: Promise<SerialPortEntry[]> | undefined;
  /** A second call joins the first, whose request it would end. */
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
    /** The service's own chooser. */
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
