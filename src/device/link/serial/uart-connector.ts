import { Mutex } from 'async-mutex';
import { answerEndPattern } from '../../../basics';
import { withTimeout } from '../../../core';
import type { SerialPort } from '../../../host/bridge-types';
import { findBaudRate } from './baud-search';
import { sendWakeSequence } from './identify-platform';
import { createPortChoice } from './port-choice';
import { closePort, PortSession } from './port-session';
import { createSerialConnection, type OpenedPort } from './serial-connection';
import { serviceOptions, applyDefaults, type PortOptions, type ScanCallback } from './serial-options';

const READ_LIMIT_MS = 8000;
const KEPT_LENGTH = 512;
const answerEnd = answerEndPattern('anywhere');

interface UartOptions extends PortOptions {
  cb?: ScanCallback;
  /** Wakes an instrument of the older platform, which needs a shorter sequence. */
  isOstrima?: boolean;
}

/** Wakes the instrument and waits for the end of an answer. */
async function answers(port: SerialPort, isOstrima = false): Promise<boolean> {
  const reader = port.readable!.getReader();
  const writer = port.writable!.getWriter();
  try {
    await sendWakeSequence(writer, !isOstrima);
    let text = '';
    for (;;) {
      const { done, value } = await withTimeout(READ_LIMIT_MS, reader.read());
      if (done) return false;
      if (text.length <= KEPT_LENGTH) text += new TextDecoder().decode(value);
      if (answerEnd.test(text)) return true;
    }
  } finally {
    await reader.cancel().catch(() => {});
    reader.releaseLock();
    await writer.close().catch(() => {});
    writer.releaseLock();
  }
}

/** Opens the instrument's serial port. In the desktop application, the user chooses the port from the application's list. */
export function createUartConnector(isDesktopShell: boolean) {
  const choice = createPortChoice(isDesktopShell);
  let session: PortSession | undefined;
  const opening = new Mutex();

  /** Only one attempt at a time: a canceled attempt may still hold the port. */
  const connect = (port: SerialPort, options?: UartOptions) =>
    opening.runExclusive(() => open(port, options));

  async function open(port: SerialPort, options: UartOptions = {}): Promise<OpenedPort<UartOptions>> {
    await session?.close();
    const used = applyDefaults(options);
    if (options.autoBaud) {
      const report = options.cb ?? (() => {});
      used.baudRate = await findBaudRate(port, options, report, () => answers(port, options.isOstrima));
    }
    await port.open(serviceOptions(used));
    if (!port.readable || !port.writable) {
      await closePort(port);
      throw new Error('Open did not provide correct streams');
    }
    session = new PortSession(port);
    return createSerialConnection(session, used, connect);
  }

  return {
    scanPort: choice.list,
    getDesktopPort: choice.choose,
    scanAndSelect: choice.select,
    connect,
    // Not used yet.
    stopPortScan: choice.cancel,
    async reconnectUart(serialNumber: string, options: UartOptions): Promise<void> {
      await connect(await choice.findBySerialNumber(serialNumber), options);
    },
  };
}
