import { watch } from 'vue';
import { useInstrumentStore } from '../../../device';
import { useCurrentInstrument } from '../../shared/current-instrument';
import { createStopwatch } from '../../shared/stopwatch';

/** Maximum time between two records of the navigation. The lowest rate is one record a second. */
export const MAX_SILENCE_S = 2;

interface InsTime {
  /** The time since the previous call. */
  passedSeconds: number;
  /** Values have arrived since the previous call. */
  isNew: boolean;
  /** No values have arrived for so long that the last ones are outdated. */
  isSilent: boolean;
}

/** Calls `onTime` about ten times a second while the navigation is running, and less often on a busy computer. */
export function watchInsTime(onTime: (time: InsTime) => void): void {
  const instrumentStore = useInstrumentStore();
  const passedTime = createStopwatch();
  let knownCount = 0;
  let silence = 0;

  watch(useCurrentInstrument().data.getDataCounters(), ({ ins: { count } }) => {
    if (count === 0 || !instrumentStore.isStreaming) return;
    const passedSeconds = passedTime();
    if (instrumentStore.isPaused && instrumentStore.connectionType === 'FILE') return; // the time of a file stands still during a pause
    const isNew = count !== knownCount;
    silence = isNew ? 0 : silence + passedSeconds;
    knownCount = count;
    onTime({ passedSeconds, isNew, isSilent: silence > MAX_SILENCE_S });
  });
}
