import type { SerialOptions } from '../../../host/bridge-types';

type ScanStatus = 'SCANNING' | 'FAILED' | 'SUCCESS';

/** Called at each step of the search for the baud rate. */
export type ScanCallback = (
  baudRate: number,
  status: ScanStatus,
  progress: { current: number; of: number },
) => void;

export interface PortOptions extends Partial<SerialOptions> {
  /** Search for the baud rate at which the instrument answers, beginning with the given one. */
  autoBaud?: boolean;
}

const defaults: SerialOptions = { baudRate: 115200, bufferSize: 8 * 1024 * 1024 };

export function applyDefaults<Options extends PortOptions>(options: Options): Options & SerialOptions {
  return { ...defaults, ...options };
}

/** Returns the options for the serial API, without the application's own options. */
export function serviceOptions(options: SerialOptions): SerialOptions {
  const { baudRate, dataBits, stopBits, parity, bufferSize, flowControl } = options;
  return { baudRate, dataBits, stopBits, parity, bufferSize, flowControl };
}
