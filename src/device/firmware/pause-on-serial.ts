import { sleep } from '../../core';
import type { Instrument } from '../instrument/instrument';
import { useInstrumentStore } from '../instrument/instrument-store';

const SERIAL_PAUSE_MS = 1000;

/**
 * On a serial line, the instrument needs a pause between two exchanges, and the cable can be moved to a different instrument.
 * Then this fails as canceled, and the upgrade has been ended.
 */
export async function pauseOnSerial({ device }: Instrument): Promise<void> {
  if (device.connectionType === 'UART') await sleep(SERIAL_PAUSE_MS);
  await useInstrumentStore().requireSameInstrument({ mustAnswer: true });
}
