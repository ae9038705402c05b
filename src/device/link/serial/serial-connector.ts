import { isErrorOfKind, sleep } from '../../../core';
import type { SerialPort } from '../../../host/bridge-types';
import { findBaudRate } from './baud-search';
import { identifyPlatform } from './identify-platform';
import { createPortChoice } from './port-choice';
import { closePort, PortSession } from './port-session';
import { createSerialConnection, type OpenedPort } from './serial-connection';
import { serviceOptions, applyDefaults, type PortOptions, type ScanCallback } from './serial-options';

const MAX_RETRIES = 14;
const FIRST_RETRY_MS = 100;
const MAX_RETRY_MS = 2000;
const PAUSE_AFTER_CLOSE_MS = 500;

interface SerialConnectorOptions extends PortOptions {
  setStatusMessage?: ScanCallback;
}

/** Whether another program is still using the port, which may be free soon. */
function isBusy(error: unknown): boolean {
  return isErrorOfKind(error, 'NetworkError') || isErrorOfKind(error, 'InvalidStateError');
}

async function answers(port: SerialPort): Promise<boolean> {
  const { devicePlatform } = await identifyPlatform(port.readable!.getReader(), port.writable!.getWriter());
  return devicePlatform !== 'unknown';
}

async function openOnce(port: SerialPort, options: SerialConnectorOptions): Promise<number> {
  const used = applyDefaults(options);
  if (options.autoBaud) {
    used.baudRate = await findBaudRate(port, options, options.setStatusMessage ?? (() => {}), answers);
  }
  if (port.readable && port.writable) {
    await closePort(port);
    console.log('Port was already open, closed it');
  }
  await port.open(serviceOptions(used));
  if (!port.readable || !port.writable) {
    await closePort(port);
    throw new Error('Open did not provide correct streams');
  }
  return used.baudRate;
}

/** Returns the baud rate, or undefined if opening was canceled. */
async function openWithRetries(
  port: SerialPort,
  options: SerialConnectorOptions,
  signal: AbortSignal,
): Promise<number | undefined> {
  const started = Date.now();
  for (let retries = 0; !signal.aborted; retries++) {
    try {
      const baudRate = await openOnce(port, options);
      if (retries > 0) {
        console.log(`[serial] open succeeded after ${retries} retries in ${Date.now() - started} ms`);
      }
      return baudRate;
    } catch (error) {
      if (signal.aborted) return undefined;
      if (!isBusy(error) || retries >= MAX_RETRIES) throw error;
      const wait = Math.min(FIRST_RETRY_MS * 2 ** retries, MAX_RETRY_MS);
      console.log(`[serial] open attempt ${retries + 1} failed (busy). Retrying in ${wait} ms`);
      await sleep(wait);
    }
  }
  return undefined;
}

/** Opens the serial port of a GNSS receiver. Tries again for some time if the port is busy. */
export function createSerialConnector(isDesktopShell: boolean) {
  const choice = createPortChoice(isDesktopShell);
  let session: PortSession | undefined;
  /** Each attempt has its own controller, so that a new attempt can't continue a canceled one. */
  let opening = new AbortController();

  async function disconnect(): Promise<void> {
    opening.abort();
    await session?.close();
  }

  async function connect(
    port: SerialPort,
    options: SerialConnectorOptions = {},
  ): Promise<OpenedPort<SerialConnectorOptions>> {
    opening.abort();
    const { signal } = (opening = new AbortController());
    if (session) {
      await session.close();
      session = undefined;
      await sleep(PAUSE_AFTER_CLOSE_MS);
    }
    const baudRate = await openWithRetries(port, options, signal);
    if (baudRate === undefined || signal.aborted) {
      if (baudRate !== undefined) await closePort(port);
      throw new Error('Failed to open port');
    }
    session = new PortSession(port);
    const opened = createSerialConnection(session, applyDefaults({ ...options, baudRate }), connect);
    return { ...opened, connection: Object.assign(opened.connection, { serialPort: port }) };
  }

  return {
    getPortList: choice.list,
    getDesktopPort: choice.choose,
    getAndSelectPort: choice.select,
    connect,
    disconnect,
    async reconnect(serialNumber: string, options: SerialConnectorOptions): Promise<void> {
      await connect(await choice.findBySerialNumber(serialNumber), options);
    },
  };
}
