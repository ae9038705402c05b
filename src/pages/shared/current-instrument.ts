import { useInstrumentStore, type Instrument } from '../../device';

/** Returns the instrument of a live view. The view must be destroyed when this instrument disconnects. */
export function useCurrentInstrument(): Instrument {
  const { instrument } = useInstrumentStore();
  if (!instrument) throw new Error('No instrument');
  return instrument;
}
