import { ref, shallowRef } from 'vue';
import { errorText, LogMap, reportFailure } from '../../core';
import type { SerialPort, SerialPortInfo } from '../../host/bridge-types';
import { createUartConnector } from '../link/serial/uart-connector';
import { createCloser, reportConnectFailure, type OpenedLink } from './opened-link';

interface ListedPort {
  name: string;
  id: string;
  label: string;
  description: string;
}

/** The chosen port. If no port is chosen, all members are null. */
interface ChosenPort {
  name: string | null;
  /** The port's id in the selection dialog, or the USB serial number. */
  id: string | null;
  description: string | null;
}

const noPort: ChosenPort = { name: null, id: null, description: null };

/** Some browsers also provide the location of the USB port. */
type LocatedPortInfo = SerialPortInfo & { locationId?: string };

/** Lists, chooses and opens the instrument's serial port. */
export function createSerialPorts(isDesktopShell: boolean) {
  const connector = createUartConnector(isDesktopShell);
  const serialPort = shallowRef<SerialPort | null>(null);
  const serialPortInfo = ref<ChosenPort>({ ...noPort });
  const portList = ref<ListedPort[]>([]);
  const baudRate = ref(115200);

  function resetSerialPort(): void {
    serialPort.value = null;
    serialPortInfo.value = { ...noPort };
  }

  async function getPortList(): Promise<void> {
    try {
      const entries = await connector.scanPort();
      portList.value = entries.map(({ portId, portName, displayName = '' }) => ({
        name: portName,
        id: portId,
        label: portName,
        description: displayName,
      }));
      const chosen = portList.value.find(({ id }) => id === serialPortInfo.value.id);
      if (chosen) Object.assign(serialPortInfo.value, { name: chosen.name, description: chosen.description });
    } catch (error) {
      portList.value = [];
      await reportFailure(error, {
        code: LogMap.UART_SCAN_FAILED,
        message: 'Scanning for serially connected device failed',
      });
    }
  }

  /** Lets the browser ask the user for a port, if the application has no list of its own. */
  async function selectPort(): Promise<void> {
    const port = await connector.scanAndSelect();
    const info: LocatedPortInfo = port.getInfo();
    serialPort.value = port;
    serialPortInfo.value.id = info.serialNumber ?? '';
    serialPortInfo.value.name = info.locationId ?? 'Selected';
  }

  async function reportOpenFailure(error: unknown): Promise<void> {
    resetSerialPort();
    const text = errorText(error);
    // The text depends on the operating system.
    if (/port is already open|cannot lock port|resource busy|access denied/i.test(text)) {
      const caption = 'Close the program that uses it, then choose the port again.';
      await reportConnectFailure(error, 'The port is already open and in use. Cannot connect.', caption);
    } else await reportConnectFailure(error, 'Error when connecting to serial device', text);
  }

  async function openChosenPort(): Promise<OpenedLink | undefined> {
    const { id, name } = serialPortInfo.value;
    if (isDesktopShell ? !id : !name) return undefined;
    if (isDesktopShell) serialPort.value = await connector.getDesktopPort(id!);
    if (!serialPort.value) return undefined;
    const { connection, connectOptions } = await connector.connect(serialPort.value, {
      baudRate: baudRate.value,
      stopBits: 1,
      parity: 'none',
      dataBits: 8,
    });
    return {
      descriptor: {
        type: 'UART',
        connectOptions: {
          baudRate: connectOptions.baudRate,
          portName: name ?? '',
          portId: id ?? '',
          portType: 422,
        },
        commandConnection: connection,
        disconnectAll: createCloser(connection),
      },
      usage: {
        name: 'Connected serial',
        properties: { type: 'SERIAL', isDesktopShell, baudRate: baudRate.value },
      },
      reportFailure: reportOpenFailure,
    };
  }

  /** Returns undefined if no port is chosen, or if the failure has been reported. */
  async function openSerialLink(signal: AbortSignal): Promise<OpenedLink | undefined> {
    try {
      return await openChosenPort();
    } catch (error) {
      if (!signal.aborted) await reportOpenFailure(error);
      return undefined;
    }
  }

  return {
    serialPort,
    serialPortInfo,
    portList,
    baudRate,
    resetSerialPort,
    getPortList,
    selectPort,
    openSerialLink,
  };
}
