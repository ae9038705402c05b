import { watch, type Ref, type ShallowRef } from 'vue';
import { genericInsight, genericLog, LogMap } from '../../core';
import type { DeviceStateRefs, StreamingMode } from '../types';
import {
  hasUndecidedCalibration,
  markCalibrationDecided,
  restoreAhrsStream,
  switchAhrsStreamOn,
} from './field-calibration-settings';
import type { Instrument } from './instrument';
import { MEASUREMENT_END } from './instrument-measurement';
import { failedCommand } from './instrument-session';
import { createLiveUpdates } from './live-updates';
import type { TaskQueue } from './task-queue';

interface MeasurementContext {
  /** The state of the application's device. */
  readonly state: DeviceStateRefs;
  readonly current: Readonly<ShallowRef<Instrument | null>>;
  readonly isRefreshing: Ref<boolean>;
  readonly isPaused: Ref<boolean>;
  readonly isGeneratingValidBt: Ref<boolean>;
  readonly showSaveCalibrationDialog: Ref<boolean>;
  readonly inAhrsEstimationMode: Readonly<Ref<boolean>>;
  readonly supportsNoiseTest: Readonly<Ref<boolean>>;
  /** Measurements start and stop in this queue, so never while settings are being read or written. */
  readonly queue: TaskQueue;
  /** Closes the connection after the playback of a file. */
  disconnect(): Promise<void>;
}

/** Starts, stops and pauses measurements of the current instrument. */
export function createMeasurementControl(context: MeasurementContext) {
  const { current, isPaused, queue } = context;

  function requireInstrument(): Instrument {
    if (!current.value) throw new Error('The instrument is null');
    return current.value;
  }

  function requireStoppedInstrument(): Instrument {
    const instrument = requireInstrument();
    if (instrument.isStreaming) throw new Error('The instrument is already streaming');
    return instrument;
  }

  type Settle = (instrument: Instrument, mode: StreamingMode) => Promise<void>;
  const unsettled: Settle[] = [restoreAhrsStream];
  /**
   * Adds work to do before each measurement, to restore settings that were changed for an earlier measurement. The work
   * reports its failures itself.
   */
  const settleBeforeStart = (settle: Settle): void => void unsettled.push(settle);

  /** Ends the simulated bottom track. The instrument would also simulate it in the next measurement. */
  async function endSimulation(instrument: Instrument): Promise<void> {
    if (!context.isGeneratingValidBt.value || !instrument.isStreaming) return;
    const isFile = instrument.device.connectionType === 'FILE'; // the user has disconnected from the simulating instrument
    if (isFile || (await createLiveUpdates(() => instrument).generateBottomTrack('off'))) {
      context.isGeneratingValidBt.value = false;
    }
  }

  /** Starts a measurement after all queued work, so that it uses all settings that have been sent. */
  const begin = (instrument: Instrument, mode: StreamingMode) =>
    queue.runWhenIdle(async () => {
      if (!instrument.isStreaming) for (const settle of unsettled) await settle(instrument, mode);
      const isStarted = await (mode === 'fieldCalibration'
        ? calibrate(instrument)
        : instrument.startStreaming(mode));
      await endSimulation(instrument); // still on if a typed command or another program has ended the last measurement
      return isStarted;
    });

  /** Returns false after a failure, which it has reported. */
  async function start(): Promise<boolean> {
    const instrument = requireStoppedInstrument();
    try {
      return await begin(instrument, 'standard');
    } catch (error) {
      if (!instrument.isConnected) return false; // link-loss.ts reports a closed link
      await instrument.explainAndReport(error, failedCommand('START'));
      return false;
    }
  }

  async function startSpectrum(): Promise<boolean> {
    return begin(requireStoppedInstrument(), 'spectrum');
  }

  async function startNoiseTest(): Promise<boolean> {
    const instrument = requireInstrument();
    if (!context.supportsNoiseTest.value) {
      throw new Error('Noise test requires firmware 5.0.0 or newer');
    }
    return begin(instrument, 'noiseTest');
  }

  const startFieldCalibration = async (): Promise<boolean> => begin(requireInstrument(), 'fieldCalibration');

  async function calibrate(instrument: Instrument): Promise<boolean> {
    try {
      await switchAhrsStreamOn(instrument);
      return await instrument.startStreaming('fieldCalibration');
    } catch (error) {
      if (instrument.isConnected) markCalibrationDecided(instrument.id.serialNumber);
      await restoreAhrsStream(instrument);
      throw error;
    }
  }

  /** Updates the state if the measurement has ended without being noticed. */
  function noteStop(instrument: Instrument): void {
    if (instrument.isStreaming) {
      const stats = Object.fromEntries(instrument.dataNew.readRawCounts());
      return genericInsight('Data stats before stop', { stats });
    }
    void genericLog('The device streaming state is false. Issuing safe stop.', {
      code: LogMap.STOP_PARSING_FAILED,
      notifyUser: true,
      notifyOptions: {
        color: 'warning',
        message: 'An unexpected event occurred while stopping the instrument. Attempting a safe stop.',
      },
    });
  }

  let stopping: Promise<boolean> | undefined;
  /** A second call returns the result of the first. */
  function stop(): Promise<boolean> {
    stopping ??= queue.runInQueue(endMeasurement).finally(() => {
      stopping = undefined;
    });
    return stopping;
  }

  async function endMeasurement(): Promise<boolean> {
    const instrument = current.value;
    if (!instrument) throw new Error('Instrument is null');
    const isFile = instrument.device.connectionType === 'FILE';
    const mode = instrument.device.state.mode.value; // read now, since the stop resets the mode
    noteStop(instrument);
    context.isRefreshing.value = true;
    try {
      await endSimulation(instrument);
      await instrument.stopStreaming(mode === null).catch((error: unknown) => {
        if (current.value === instrument) throw error;
      });
      if (current.value !== instrument) {
        // The connection was lost in the meantime. After a reconnect, the instrument has not been read if it was still measuring.
        const found = current.value;
        await found?.initialize();
        if (found && hasUndecidedCalibration(found)) context.showSaveCalibrationDialog.value = true;
        return false;
      }
      await finish(instrument, mode);
    } finally {
      context.isRefreshing.value = false;
    }
    if (isFile) await context.disconnect();
    return true;
  }

  /** Completes the end of a measurement, after the settings have been read again. */
  async function finish(instrument: Instrument, mode: StreamingMode | null): Promise<void> {
    // Not `togglePause`: it would resume the delivery, and the last values would look live.
    isPaused.value = false;
    const isEstimated = mode === 'standard' && context.inAhrsEstimationMode.value;
    // The start of the measurement may have closed a question that the user has not answered yet.
    if (mode === 'fieldCalibration' || isEstimated || hasUndecidedCalibration(instrument)) {
      context.showSaveCalibrationDialog.value = true;
    }
    await restoreAhrsStream(instrument);
  }

  /** Called when a script, a typed command or another program has ended the measurement. */
  async function followForeignEnd(instrument: Instrument, mode: StreamingMode): Promise<void> {
    if (current.value !== instrument || instrument.isStreaming) return; // changed in the meantime
    if (context.state.isTransparent.value) return; // the end of the transparent mode does the same
    context.isRefreshing.value = true;
    try {
      await instrument.refreshAfter(MEASUREMENT_END);
      if (current.value === instrument && !instrument.isStreaming) await finish(instrument, mode);
    } finally {
      context.isRefreshing.value = false;
    }
  }

  watch(context.state.mode, (mode, previous) => {
    const instrument = current.value;
    const { connectionType, isRestarting } = context.state;
    const hasEnded = previous && !mode && instrument?.isConnected && connectionType.value !== 'FILE';
    if (!hasEnded || stopping || isRestarting.value) return;
    queue.queueTask(() => followForeignEnd(instrument, previous));
  });

  /** Pauses or resumes the screens. The playback of a file is paused too; records of an instrument are still kept. */
  function togglePause(): void {
    const { dataNew, device } = requireInstrument();
    const pause = !isPaused.value;
    device.pausePlayback(pause);
    // A restarted parser has also restarted the tick.
    if (dataNew.togglePause() !== pause) dataNew.togglePause();
    isPaused.value = pause;
  }

  return {
    start,
    stop,
    settleBeforeStart,
    startFieldCalibration,
    startSpectrum,
    startNoiseTest,
    togglePause,
  };
}
