/*
 * Tests the connection by a round trip of random data. `start` resets the reactive state and runs
 * `transfer`, which uploads the bytes, reads them back and updates two progress objects on the
 * way. Each run has its own abort controller, and an aborted run ends with neither a result nor a
 * failure.
 */
import { onUnmounted, reactive } from 'vue';
import { isCancelled } from '../../../core';
import { readBackTestData, uploadTestData, useInstrumentStore } from '../../../device';

interface Transfer {
  transferred: number;
  total: number;
}

export interface TestResult {
  sizeMatches: boolean;
  checksumsMatch: boolean;
  /** Fraction of equal bytes, 0 to 1. */
  dataMatch: number;
  isOk: boolean;
}

/** Limit of `crypto.getRandomValues` for one call. */
const MAX_RANDOM_BYTES = 65_536;

function randomBytes(length: number): Uint8Array {
  const bytes = new Uint8Array(length);
  // `subarray` is a view, so the random values land in `bytes`, and its end is clipped to the
  // length: 102,400 bytes take one call for 65,536 and one for 36,864.
  for (let at = 0; at < length; at += MAX_RANDOM_BYTES) {
    crypto.getRandomValues(bytes.subarray(at, at + MAX_RANDOM_BYTES));
  }
  return bytes;
}

function shareOfEqualBytes(sent: Uint8Array, received: Uint8Array): number {
  // Data of another length counts as no match at all, even if its beginning agrees.
  if (sent.length !== received.length) return 0;
  let equal = 0;
  for (let at = 0; at < sent.length; at++) if (sent[at] === received[at]) equal++;
  return equal / sent.length;
}

const noTransfer = (): Transfer => ({ transferred: 0, total: 0 });

/** Sends random bytes to the instrument, reads them back and compares them. Stops when the component is unmounted. */
export function useCommunicationTest() {
  const instrumentStore = useInstrumentStore();
  const test = reactive({
    sizeKiB: 100 as number | null,
    isRunning: false,
    hasRun: false,
    hasFailed: false,
    sent: noTransfer(),
    received: noTransfer(),
    result: null as TestResult | null,
    start,
    abort,
  });
  let running = new AbortController();

  function clear(): void {
    Object.assign(test, { hasFailed: false, sent: noTransfer(), received: noTransfer(), result: null });
  }

  const follow = (transfer: Transfer) => (total: number, transferred: number) => {
    Object.assign(transfer, { total, transferred });
  };

  async function transfer(byteCount: number, signal: AbortSignal): Promise<TestResult | undefined> {
    const { instrument } = instrumentStore;
    if (!instrument) return undefined;
    await instrumentStore.requireSameInstrument();
    const data = randomBytes(byteCount);
    // Taken once, because `clear` replaces these objects: late progress of an aborted transfer
    // then doesn't reappear on the page.
    const { sent, received } = test;
    if (!(await uploadTestData(instrument, data, follow(sent), signal))) return undefined;
    const dump = await readBackTestData(instrument, follow(received), signal);
    if (!dump) return undefined;
    const { checksumsMatch } = dump;
    const dataMatch = shareOfEqualBytes(data, dump.data);
    // The totals and the transferred bytes of both directions must equal the requested size.
    const counts = [sent.total, sent.transferred, received.total, received.transferred];
    const sizeMatches = counts.every((count) => count === byteCount);
    return { sizeMatches, checksumsMatch, dataMatch, isOk: sizeMatches && checksumsMatch && dataMatch === 1 };
  }

  async function start(): Promise<void> {
    // After an abort this stays true until the transfer has settled, so two runs can't overlap.
    if (test.isRunning) return;
    const controller = new AbortController();
    running = controller;
    clear();
    Object.assign(test, { isRunning: true, hasRun: false });
    const result = await transfer((test.sizeKiB ?? 0) * 1024, controller.signal).catch((error: unknown) => {
      // A cancellation that began elsewhere is then treated below like the user's own abort.
      if (isCancelled(error)) controller.abort();
      else console.error('Error during communications test:', error);
      return undefined;
    });
    if (!controller.signal.aborted) {
      // If a measurement has interrupted the test, the cable may be fine.
      Object.assign(test, { result: result ?? null, hasFailed: !result && !instrumentStore.isStreaming });
    }
    Object.assign(test, { isRunning: false, hasRun: true });
  }

  function abort(): void {
    running.abort();
    clear();
  }

  onUnmounted(abort);
  return test;
}
