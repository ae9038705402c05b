import { onScopeDispose, watch } from 'vue';
import { busyReason, useRecorderStore } from '../../../app';
import { useInstrumentStore } from '../../../device';

/** Time between a reconnect and reading the list of files. */
const PAUSE_AFTER_RECONNECT_MS = 2000;

/** While the page is open, reads the list of files whenever it may have changed and the instrument can be queried. */
export function followRecorder(): void {
  const instrumentStore = useInstrumentStore();
  const recorder = useRecorderStore();
  let wasAway = false;
  let isOutdated = false;
  let reading: ReturnType<typeof setTimeout> | undefined;

  /** Whether other work, such as a factory reset, is running that can erase the listed files. */
  const hasOtherWork = () => !recorder.isBusy && busyReason() !== undefined;

  watch(
    [
      () => instrumentStore.hasLiveInstrument,
      () => instrumentStore.isStreaming || hasOtherWork(),
      () => instrumentStore.instrument?.erasures,
      () => recorder.isBusy,
    ] as const,
    ([isConnected, isBlocked, erasures, isBusy], [wasConnected, wasBlocked, erasuresBefore]) => {
      wasAway ||= !isConnected;
      isOutdated ||= isConnected !== wasConnected || isBlocked !== wasBlocked || erasures !== erasuresBefore;
      if (isBusy || !isOutdated) return; // a download does not change the files on the recorder
      isOutdated = false;
      clearTimeout(reading);
      if (!isConnected) return;
      recorder.awaitLists();
      if (isBlocked) return;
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
