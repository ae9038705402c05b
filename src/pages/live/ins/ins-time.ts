import { watch } from 'vue';
import { useInstrumentStore } from '../../../device';
import { useCurrentInstrument } from '../../shared/current-instrument';
import { createStopwatch } from '../../shared/stopwatch';

/** Seconds: records come once a second at the slowest. */
export const LONGEST_SILENCE = 2;

/**
 * Calls about ten times a second while the navigation measures, and less often on a busy computer: with the seconds that
 * have passed, and whether the navigation has fallen silent, so that what it told last is old.
 */
export function watchInsTime(onTime: (passedSeconds: number, isSilent: boolean) => void): void {
  const instrumentStore = useInstrumentStore();
  const passedTime = createStopwatch();
  let knownCount = 0;
  let silence = 0;

  watch(useCurrentInstrument().data.getDataCounters(), ({ ins: { count } }) => {
    if (count === 0 || !instrumentStore.isStreaming) return;
    const passed = passedTime();
    if (instrumentStore.isPaused && instrumentStore.connectionType === 'FILE') return; // its time stands still
    silence = count === knownCount ? silence + passed : 0;
    knownCount = count;
    onTime(passed, silence > LONGEST_SILENCE);
  });
}
