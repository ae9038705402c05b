import { computed } from 'vue';
import { useConnectionStore, useInstrumentStore } from '../../device';
import { canForwardSentences } from '../work/running-work';

/** Older sentences are dropped: their position would move the instrument back. */
const MAX_WAIT_MS = 1000;

/** Forwards a receiver's sentences to the instrument, between commands. */
export function createGnssRelay() {
  const connectionStore = useConnectionStore();
  const instrumentStore = useInstrumentStore();

  /** The reason why nothing can be forwarded now. */
  const relayObstacle = computed(() => {
    if (instrumentStore.connectionType === 'FILE') {
      return 'Cannot forward GNSS data to instrument when logging to file only.';
    }
    if (!instrumentStore.isInstrumentConnected) return 'Connect to an instrument to forward GNSS data.';
    if (connectionStore.isDataConnection) {
      return 'GNSS data cannot be forwarded over the data port. Connect to the command port instead.';
    }
    return undefined;
  });

  /** `expiresAt` is a value of `performance.now()`. */
  let waiting: { line: string; expiresAt: number }[] = [];
  let isSending = false;

  /** Waits until the connection is free, however long a command takes, and then sends all sentences that are still new. */
  const sendWaiting = () =>
    connectionStore.device.converse(
      async ({ send }) => {
        for (let next = waiting.shift(); next; next = waiting.shift()) {
          if (performance.now() <= next.expiresAt && canForwardSentences()) await send(`${next.line}\r\n`);
        }
      },
      { isUrgent: true }, // the instrument answers no sentence
    );

  /** Returns immediately. Drops a sentence that can't be sent within a second, or that would disturb other work. */
  function relay(line: string): void {
    if (relayObstacle.value || !canForwardSentences()) return;
    const now = performance.now();
    waiting = waiting.filter(({ expiresAt }) => expiresAt >= now);
    waiting.push({ line, expiresAt: now + MAX_WAIT_MS });
    if (isSending) return;
    isSending = true;
    sendWaiting()
      // A lost connection is reported elsewhere.
      .catch((error: unknown) => console.log('GNSS data could not be forwarded', error))
      .finally(() => (isSending = false));
  }

  return { relayObstacle, relay };
}
