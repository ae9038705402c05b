import { useInstrumentStore } from '../instrument/instrument-store';
import { notConnectedError } from '../errors';
import type { Device } from '../types';
import { requireIdle } from './idle-device';

/** Returns the device of the connected instrument. Throws unless the instrument accepts commands. */
export function requireIdleDevice(): Device {
  const { instrument } = useInstrumentStore();
  if (!instrument) throw notConnectedError('No instrument');
  return requireIdle(instrument.device);
}
