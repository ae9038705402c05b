/*
 * Finds the baud rate of a device by opening the port at each candidate rate and letting the
 * caller's `answers` probe it. Progress goes to `report`, and the port is closed again after each
 * attempt, even a successful one, so the caller has to reopen it at the returned rate.
 */
import { sleep } from '../../../core';
import type { SerialPort } from '../../../host/bridge-types';
import { serviceOptions, applyDefaults, type PortOptions, type ScanCallback } from './serial-options';

export const autoBaudRates = [
  9600, 19200, 38400, 57600, 115200, 230400, 460800, 625000, 921600, 1250000,
] as const;

const PAUSE_BETWEEN_RATES_MS = 500;

/** Opens the port at one baud rate after the other, until `answers` returns true. */
export async function findBaudRate(
  port: SerialPort,
  options: PortOptions,
  report: ScanCallback,
  answers: (port: SerialPort) => Promise<boolean>,
): Promise<number> {
  const { baudRate: wanted } = applyDefaults(options);
  // The wanted rate comes first: 115200 gives 115200, 9600, 19200 and so on. A rate outside the
  // list is not tried.
  const rates = [
    ...autoBaudRates.filter((rate) => rate === wanted),
    ...autoBaudRates.filter((rate) => rate !== wanted),
  ];
  for (const [index, baudRate] of rates.entries()) {
    const progress = { current: index + 1, of: rates.length };
    report(baudRate, 'SCANNING', progress);
    let isFound = false;
    try {
      await port.open(serviceOptions({ ...applyDefaults(options), baudRate }));
      isFound = await answers(port);
    } catch (error) {
      // An error while opening or probing counts as no answer, and the search goes on.
      console.log(`No response at ${baudRate} baud`, error);
    }
    if (!isFound) report(baudRate, 'FAILED', progress);
    await port.close().catch((error: unknown) => console.log('Closing the port failed', error));
    await sleep(PAUSE_BETWEEN_RATES_MS);
    if (isFound) {
      report(baudRate, 'SUCCESS', { current: 0, of: 0 });
      return baudRate;
    }
  }
  throw new Error('Did not find any response for any baud rate');
}
