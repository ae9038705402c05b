import type { SerialOptions } from '../../../host/bridge-types';

type ScanStatus = 'SCANNING' | 'FAILED' | 'SUCCESS';

/** Told at each step of the search for the baud rate. */
export type ScanCallback = (
  baudRate: number,
  status: ScanStatus,
  progress: { current: number; of: number },
) => void;

export interface PortOptions extends Partial<SerialOptions> {
  /** Searches for the baud rate at which the instrument answers, the given one first. */
  autoBaud?: boolean;
}

const defaults: SerialOptions = { baudRate: 115200, bufferSize: 8 * 1024 * 1024 };

export function withDefaults<Options extends PortOptions>(options: Options): Options & SerialOptions {
  return { ...defaults, ...options };
}

/** What the serial service takes; our own options stay here. */
export function serviceOptions(options: SerialOptions): SerialOptions {
  const { baudRate, dataBits, stopBits, parity, bufferSize, flowControl } = options;
  return { baudRate, dataBits, stopBits, parity, bufferSize, flowControl };
}
