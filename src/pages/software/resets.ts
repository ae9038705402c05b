/*
 * Describes the resets that the user can choose as data, and runs any of them by one common
 * procedure. An entry carries its question, its action and the texts for both outcomes. The
 * procedure doesn't ask by itself, so the caller has to put the question and the losses to the
 * user first.
 */
import { endAllWork, forgetSavedSettings, workLostOnClose, useCommandLineStore } from '../../app';
import { genericInsight, genericLog, LogMap, logger, reportFailure } from '../../core';
import { forgetConnectionSettings, useConnectionStore } from '../../device';

export interface Reset {
  label: string;
  question: string;
  /** Returns one sentence for each other thing that the user would lose. */
  losses?(): string[];
  confirmLabel: string;
  /** The feature's name and function in telemetry. */
  feature: { name: string; function: string };
  /**
   * May return a promise or nothing; the result is awaited and then ignored.
   */
  run(): unknown;
  done: string;
  failed: string;
  /** Called after the reset has been logged. */
  finish?(): void;
}

export const resets: Reset[] = [
  {
    label: 'Reset software log',
    question: 'Are you certain that you want to clear the software log?',
    confirmLabel: 'Clear log',
    feature: { name: 'Clear software log', function: 'resetSoftwareLog' },
    run: () => logger?.clearAllLogs?.(),
    done: 'Software logger cleared',
    failed: 'Error clearing logger database',
  },
  {
    label: 'Reset command log',
    question: 'Are you certain that you want to clear the command line log?',
    confirmLabel: 'Clear log',
    feature: { name: 'Clear command log', function: 'resetCommandLog' },
    run: () => useCommandLineStore().clearHistory(),
    done: 'Command line log cleared',
    failed: 'Error clearing command log',
  },
  {
    label: 'Reset software settings',
    question:
      'Are you certain that you want to clear all software settings? ' +
      'Note that the app will reload after this action.',
    confirmLabel: 'Reset settings',
    feature: { name: 'Clear local storage', function: 'resetLocalStorage' },
    // A function, so that the connection and the running work are looked up when asked, not when
    // the module loads.
    losses: () => [
      ...(useConnectionStore().isConnected ? ['The instrument will be disconnected.'] : []),
      ...workLostOnClose(),
    ],
    async run() {
      // Awaited first, so the settings are removed only after the work has ended. If this fails,
      // they stay.
      await endAllWork();
      await forgetConnectionSettings();
      forgetSavedSettings();
    },
    done: 'Software settings reset',
    failed: 'Error resetting local storage',
    // In a plain browser there is no host window, so the page reloads itself.
    finish: () => void (globalThis.hostWindow ?? location).reload(),
  },
];

/**
 * Telemetry is sent before the attempt, so it counts failed resets too. An error is reported here
 * and not thrown on to the caller.
 */
export async function runReset({ feature, run, done, failed, finish }: Reset): Promise<void> {
  genericInsight('Using feature', feature);
  try {
    await run();
    await genericLog(done, {
      level: 'INFO',
      code: LogMap.CLEAR_LOG_OK,
      notifyUser: true,
      copyInsight: false,
    });
    // Comes after the awaited log entry, because a reload would cut that off.
    finish?.();
  } catch (error) {
    await reportFailure(error, { code: LogMap.CLEAR_LOG_FAILED, message: failed });
  }
}
