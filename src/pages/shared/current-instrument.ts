import { useInstrumentStore, type Instrument } from '../../device';

/** The instrument that a live view belongs to. The view has to end with it. */
export function useCurrentInstrument(): Instrument {
  const { instrument } = useInstrumentStore();
  if (!instrument) throw new Error('No instrument');
  return instrument;
}
