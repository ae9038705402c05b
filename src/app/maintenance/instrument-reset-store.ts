import { defineStore } from 'pinia';
import { shallowRef } from 'vue';
import { genericLog, LogMap, reportFailure } from '../../core';
import {
  createInstrumentCommands,
  useConnectionStore,
  useInstrumentStore,
  withinRebootTime,
} from '../../device';
import { runSteps } from './run-steps';

const rest = { waitBefore: 100 };
const options = { ...rest, timeout: 1000 };

/** Clearing of the instrument's logs, and its return to the factory state. They go on whatever page is open. */
export const useInstrumentResetStore = defineStore('instrumentResetStore', () => {
  const connection = useConnectionStore();
  const instrumentStore = useInstrumentStore();
  const isResetting = shallowRef(false);

  function requireInstrument(): void {
    if (!instrumentStore.isInstrumentConnected) throw new Error('The instrument is no longer connected');
  }

  /** The new link reads the instrument again. */
  async function reopenLink(): Promise<void> {
    const message = 'Clearing logs requires a reconnect. Hang on...';
    await withinRebootTime(() => connection.reconnectOverlay({ message }));
    requireInstrument();
  }

  /** Whether all was cleared. What was not has been told. */
  async function clearLogs(): Promise<boolean> {
    instrumentStore.isClearingLogs = true;
    try {
      await instrumentStore.requireSameInstrument();
      const commands = createInstrumentCommands();
      const failed = await runSteps([
        ['assert log', () => commands.clearAssert(options)],
        ['system logs', () => commands.clearSyslog(options)],
      ]);
      requireInstrument();
      if (instrumentStore.isStreaming) return false; // somebody else has begun to measure, which was told
      if (connection.onNetwork) await reopenLink();
      if (failed.length > 0) return false;
      await genericLog('System diagnostics cleared', { level: 'INFO', code: LogMap.CLEAR_DIAGNOSTICS_OK });
      return true;
    } catch (error) {
      await reportFailure(error, {
        code: LogMap.CLEAR_DIAGNOSTICS_FAILED,
        message: 'Failed clearing diagnostics',
        advice: 'Connect to the instrument again and clear the logs once more.',
      });
      return false;
    } finally {
      instrumentStore.isClearingLogs = false;
    }
  }

  /** Every step is tried, whatever became of the one before. Success is told only when all of them succeeded. */
  async function resetToFactory(): Promise<void> {
    if (isResetting.value) return;
    if (connection.activeConnection?.type === 'FILE') throw new Error('Not connected to device');
    isResetting.value = true;
    try {
      await instrumentStore.requireSameInstrument(); // or the reset would count as broken off
      const commands = createInstrumentCommands();
      const { runInQueue } = instrumentStore;
      const failed = await runSteps([
        ['configuration', () => runInQueue(() => commands.setConfigDefault(rest))],
        ['compass calibration', () => runInQueue(() => commands.setMagnetometerDefault(options))],
        ['mission settings', () => runInQueue(() => commands.setMissionDefault(options))],
        ['recorder', () => commands.formatRecorder(rest)], // takes minutes, and has a limit of its own
      ]);
      const { isInstrumentConnected, isStreaming } = instrumentStore;
      if (!isInstrumentConnected || isStreaming) {
        const cause = isStreaming ? 'A measurement was started' : 'The connection was lost';
        await reportFailure(new Error(`${cause} during the reset`), {
          code: LogMap.SET_DEFAULTS_FAILED,
          message: 'The factory reset is incomplete',
          advice: `${isStreaming ? 'Stop the instrument' : 'Connect to the instrument again'} and repeat the reset.`,
        });
        return;
      }
      const areLogsCleared = await clearLogs();
      if (!connection.onNetwork) await instrumentStore.refreshInstrument().catch(() => {});
      if (failed.length > 0 || !areLogsCleared) return;
      await genericLog('Factory settings restored', {
        level: 'INFO',
        code: LogMap.SET_DEFAULTS_OK,
        notifyUser: true,
      });
    } finally {
      isResetting.value = false;
    }
  }

  return { isResetting, clearLogs, resetToFactory };
});
