import { computed } from 'vue';
import { useConnectionStore, useInstrumentStore } from '../../device';
import { canForwardSentences } from '../maintenance/running-work';

/** An older position would move the instrument back to where it was. */
const MAX_WAIT_MS = 1000;

/** Passes a receiver's sentences on to the instrument, between its commands. */
export function createGnssRelay() {
  const connectionStore = useConnectionStore();
  const instrumentStore = useInstrumentStore();

  /** Why nothing can be passed on now. */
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

  let waiting: { line: string; expiresAt: number }[] = [];
  let isSending = false;

  /** One wait for the link, however long a command holds it, and then everything that is still new. */
  const sendWaiting = () =>
    connectionStore.device.converse(async ({ send }) => {
      for (let next = waiting.shift(); next; next = waiting.shift()) {
        if (Date.now() <= next.expiresAt && canForwardSentences()) await send(`${next.line}\r\n`);
      }
    });

  /** Returns at once. A sentence that can't be sent within a second is dropped, and so is one that would disturb. */
  function relay(line: string): void {
    if (relayObstacle.value || !canForwardSentences()) return;
    const now = Date.now();
    waiting = waiting.filter(({ expiresAt }) => expiresAt >= now);
    waiting.push({ line, expiresAt: now + MAX_WAIT_MS });
    if (isSending) return;
    isSending = true;
    sendWaiting()
      // The link itself tells the user when it is lost.
      .catch((error: unknown) => console.log('GNSS data could not be forwarded', error))
      .finally(() => (isSending = false));
  }

  return { relayObstacle, relay };
}
