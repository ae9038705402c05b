import { sleep } from '../../core';
import type { Instrument } from '../instrument/instrument';
import { useInstrumentStore } from '../instrument/instrument-store';

const SERIAL_PAUSE_MS = 1000;

/**
 * On a serial line, the cable can be moved to a different instrument. Then this fails as canceled, and the upgrade has been
 * ended. The instrument also needs a pause between two exchanges, and the question for its serial number is one.
 */
export async function prepareExchange({ device }: Instrument): Promise<void> {
  if (device.connectionType !== 'UART') return;
  await sleep(SERIAL_PAUSE_MS);
  await useInstrumentStore().requireSameInstrument({ mustAnswer: true });
  await sleep(SERIAL_PAUSE_MS);
}
