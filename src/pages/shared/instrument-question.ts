import { watch } from 'vue';
import { useInstrumentStore } from '../../device';

/**
 * For a question about the instrument: calls back when that one goes, restarts or measures, since the answer would be
 * given to another one, or about what is no more. Ends with its component, or when the result is called.
 */
export function onInstrumentChange(close: () => void): () => void {
  return watch(() => useInstrumentStore().changeCount, close, { flush: 'sync' });
}
