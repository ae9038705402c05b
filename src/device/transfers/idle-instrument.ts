import { useInstrumentStore } from '../instrument/instrument-store';
import { notConnectedError } from '../link/errors';
import type { Device } from '../types';
import { requireIdle } from './idle-device';

/** The link to the connected instrument, which takes commands. */
export function requireIdleDevice(): Device {
  const { instrument } = useInstrumentStore();
  if (!instrument) throw notConnectedError('No instrument');
  return requireIdle(instrument.device);
}
