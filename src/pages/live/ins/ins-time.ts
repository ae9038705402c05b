import { watch } from 'vue';
import { useInstrumentStore } from '../../../device';
import { useCurrentInstrument } from '../../shared/current-instrument';
import { createStopwatch } from '../../shared/stopwatch';

/** Seconds: records come once a second at the slowest. */
export const MAX_SILENCE_S = 2;

interface InsTime {
  /** Since the last call. */
  passedSeconds: number;
  /** Values have come since then. */
  isNew: boolean;
  /** None have come for so long that what was told last is old. */
  isSilent: boolean;
}

/** Calls about ten times a second while the navigation measures, and less often on a busy computer. */
export function watchInsTime(onTime: (time: InsTime) => void): void {
  const instrumentStore = useInstrumentStore();
  const passedTime = createStopwatch();
  let knownCount = 0;
  let silence = 0;

  watch(useCurrentInstrument().data.getDataCounters(), ({ ins: { count } }) => {
    if (count === 0 || !instrumentStore.isStreaming) return;
    const passedSeconds = passedTime();
    if (instrumentStore.isPaused && instrumentStore.connectionType === 'FILE') return; // its time stands still
    const isNew = count !== knownCount;
    silence = isNew ? 0 : silence + passedSeconds;
    knownCount = count;
    onTime({ passedSeconds, isNew, isSilent: silence > MAX_SILENCE_S });
  });
}
