import { defineStore } from 'pinia';
import { shallowRef } from 'vue';
import { genericLog, LogMap, reportFailure } from '../../core';
import {
  createInstrumentCommands,
  useConnectionStore,
  useInstrumentStore,
  withinRebootTime,
} from '../../device';
import { nameOf } from './instrument-name';
import { runSteps } from './run-steps';
import { useUpgradeAdviceStore } from './upgrade-advice-store';

const rest = { waitBefore: 100 };
const options = { ...rest, timeout: 1000 };

/** Clears the instrument's logs and resets the instrument to factory defaults. Both continue if the page is closed. */
export const useInstrumentResetStore = defineStore('instrumentResetStore', () => {
  const connection = useConnectionStore();
  const instrumentStore = useInstrumentStore();
  const isResetting = shallowRef(false);

  function checkConnection(): void {
    if (!instrumentStore.isInstrumentConnected) throw new Error('The instrument is no longer connected');
  }

  /** Clearing the logs reboots an instrument on the network. The new connection also reads the instrument again. */
  async function reopenLink(): Promise<void> {
    const message = 'Clearing logs requires a reconnect. Hang on...';
    await withinRebootTime(() => connection.reconnectOverlay({ message }));
    checkConnection();
  }

  /** Returns whether all logs were cleared. Failures have been reported. */
  async function clearLogs(): Promise<boolean> {
    const { serialNumber } = instrumentStore.id; // a different instrument can be connected afterwards
    instrumentStore.isClearingLogs = true;
    try {
      await instrumentStore.requireSameInstrument();
      const commands = createInstrumentCommands();
      const failed = await runSteps([
        ['assert log', () => commands.clearAssert(options)],
        ['system logs', () => commands.clearSyslog(options)],
      ]);
      checkConnection();
      if (instrumentStore.isStreaming) return false; // another program has started a measurement: the user has been notified
      if (connection.onNetwork) await reopenLink();
      if (failed.length > 0) return false;
      await genericLog('System diagnostics cleared', { level: 'INFO', code: LogMap.CLEAR_DIAGNOSTICS_OK });
      return true;
    } catch (error) {
      await reportFailure(error, {
        code: LogMap.CLEAR_DIAGNOSTICS_FAILED,
        message: 'Failed clearing diagnostics',
        advice: `Connect to ${nameOf(serialNumber)} again and clear the logs once more.`,
      });
      return false;
    } finally {
      instrumentStore.isClearingLogs = false;
    }
  }

  /** Tries every step, even if an earlier step failed. Reports success only if all steps succeeded. */
  async function resetToFactory(): Promise<void> {
    if (isResetting.value) return;
    if (connection.activeConnection?.type === 'FILE') throw new Error('Not connected to device');
    const { serialNumber } = instrumentStore.id;
    isResetting.value = true;
    try {
      await instrumentStore.requireSameInstrument(); // within a step, a different instrument would look like a lost connection
      const commands = createInstrumentCommands();
      const { runInQueue } = instrumentStore;
      const failed = await runSteps([
        ['configuration', () => runInQueue(() => commands.setConfigDefault(rest))],
        ['compass calibration', () => runInQueue(() => commands.setMagnetometerDefault(options))],
        ['mission settings', () => runInQueue(() => commands.setMissionDefault(options))],
        ['recorder', () => commands.formatRecorder(rest)], // takes minutes, and has its own time limit
      ]);
      const { isInstrumentConnected, isStreaming } = instrumentStore;
      if (!isInstrumentConnected || isStreaming) {
        const cause = isStreaming ? 'A measurement was started' : 'The connection was lost';
        await reportFailure(new Error(`${cause} during the reset`), {
          code: LogMap.SET_DEFAULTS_FAILED,
          message: 'The factory reset is incomplete',
          advice: `${isStreaming ? 'Stop the instrument' : `Connect to ${nameOf(serialNumber)} again`} and repeat the reset.`,
        });
        return;
      }
      const areLogsCleared = await clearLogs();
      if (!connection.onNetwork) await instrumentStore.refreshInstrument().catch(() => {});
      if (failed.length > 0 || !areLogsCleared) return;
      // On the network, a different instrument may have responded after the reboot.
      const isSame = Object.is(instrumentStore.id.serialNumber, serialNumber); // both can be NaN
      if (isSame) useUpgradeAdviceStore().noteFinding('factoryReset');
      await genericLog('Factory settings restored', {
        level: 'INFO',
        code: LogMap.SET_DEFAULTS_OK,
        notifyUser: true,
        notifyOptions: { caption: isSame ? undefined : `This is about ${nameOf(serialNumber)}.` },
      });
    } finally {
      isResetting.value = false;
    }
  }

  return { isResetting, clearLogs, resetToFactory };
});
