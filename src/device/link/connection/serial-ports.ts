import { ref, shallowRef } from 'vue';
import { errorText, LogMap, reportFailure } from '../../../core';
import type { SerialPort, SerialPortInfo } from '../../../host/bridge-types';
import { createUartConnector } from '../serial/uart-connector';
import { createCloser, reportConnectFailure, type OpenedLink } from './opened-link';

interface ListedPort {
  name: string;
  id: string;
  label: string;
  description: string;
}

/** The port as the user chose it; all null when there is none. */
interface ChosenPort {
  name: string | null;
  /** The chooser's port id or the USB serial number. */
  id: string | null;
  description: string | null;
}

const noPort: ChosenPort = { name: null, id: null, description: null };

/** A browser may know where a port is plugged in. */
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

  /** Lets the serial service ask the user, where there is no list of ours. */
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
    // Each system has its own words.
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

  /** Nothing when no port was chosen, or when the user was told why it cannot be opened. */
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
