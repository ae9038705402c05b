import { onScopeDispose } from 'vue';
import { clockOffset, hasClockJumped } from '../../core';
import { useInstrumentStore } from '../../device';
import { reportCommandFailure } from '../command-failure';
import { measurementBlocker } from '../work/running-work';
import { useSetupStore } from './setup-store';

const CHECK_INTERVAL_MS = 1000;

/**
 * Reads the instrument's clock again if the computer's clock was set since both were compared, while the calling component is
 * open. Otherwise, a clock that was set from a wrong computer would still be shown as right.
 */
export function followComputerClock(): void {
  const store = useSetupStore();
  const instrumentStore = useInstrumentStore();
  /** If the clock can't be read, it is only requested again after the next jump. */
  let offsetAtRequest = Infinity;

  function check(): void {
    const { instrument, hasLiveInstrument, isStreaming, isQueueBusy } = instrumentStore;
    // After a measurement, all settings are read again anyway.
    if (!instrument?.config.clockAsString?.time || !hasLiveInstrument || isStreaming) return;
    if (!hasClockJumped(instrument.clockTextOffset) || !hasClockJumped(offsetAtRequest)) return;
    if (isQueueBusy || measurementBlocker()) return;
    offsetAtRequest = clockOffset();
    instrumentStore.queueTask(async () => {
      try {
        await instrument.getClock();
        if (!store.isClockEdited()) store.showClock(instrument);
      } catch (error) {
        await reportCommandFailure(error, "The instrument's clock could not be read");
      }
    });
  }

  check();
  const timer = setInterval(check, CHECK_INTERVAL_MS);
  onScopeDispose(() => clearInterval(timer));
}
