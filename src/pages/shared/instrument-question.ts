import { watch } from 'vue';
import { useInstrumentStore } from '../../device';

/**
 * For a question about the instrument: calls `close` when the instrument disconnects, restarts or starts measuring. The
 * answer would then reach a different instrument, or be outdated. Ends with its component, or with the returned function.
 */
export function onInstrumentChange(close: () => void): () => void {
  return watch(() => useInstrumentStore().changeCount, close, { flush: 'sync' });
}
