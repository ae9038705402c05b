import { onScopeDispose, watch } from 'vue';
import { measurementBlocker, useRecorderStore } from '../../../app';
import { useInstrumentStore } from '../../../device';

/** An instrument that has just come back gets so long for itself. */
const PAUSE_AFTER_RECONNECT_MS = 2000;

/** Reads what the recorder holds whenever the instrument can tell, for as long as its page is open. */
export function followRecorder(): void {
  const instrumentStore = useInstrumentStore();
  const recorder = useRecorderStore();
  let wasAway = false;
  let isOutdated = false;
  let reading: ReturnType<typeof setTimeout> | undefined;

  /** A reset or a restart, which may erase what is listed here. */
  const isInOtherHands = () => !recorder.isBusy && measurementBlocker() !== undefined;

  watch(
    [
      () => instrumentStore.hasLiveInstrument,
      () => instrumentStore.isStreaming || isInOtherHands(),
      () => instrumentStore.instrument?.erasures,
      () => recorder.isBusy,
    ] as const,
    ([isConnected, isElsewhere, erasures, isBusy], [wasConnected, wasElsewhere, erasuresBefore]) => {
      wasAway ||= !isConnected;
      isOutdated ||=
        isConnected !== wasConnected || isElsewhere !== wasElsewhere || erasures !== erasuresBefore;
      if (isBusy || !isOutdated) return; // a download alone changes nothing on the recorder
      isOutdated = false;
      clearTimeout(reading);
      if (!isConnected) return;
      recorder.awaitLists();
      if (isElsewhere) return;
      const read = () => {
        wasAway = false;
        void recorder.readLists();
      };
      if (wasAway) reading = setTimeout(read, PAUSE_AFTER_RECONNECT_MS);
      else read();
    },
    { immediate: true },
  );
  recorder.isPageOpen = true;
  onScopeDispose(() => {
    clearTimeout(reading);
    recorder.isPageOpen = false;
  });
}
