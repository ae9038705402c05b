import { Mutex } from 'async-mutex';
import { watch } from 'vue';
import { isCriticalSystemError, isNotConnected } from '../../core';
import type { InstrumentCommand } from '../../protocol';
import type { StreamingMode } from '../types';
import { getFirmwareSupport } from './firmware';
import type { InstrumentFacts } from './instrument-facts';
import type { InstrumentRecords } from './instrument-records';
import type { InstrumentSession } from './instrument-session';
import { savedByStart, type SavedSettings } from './saved-settings';

const START_TIMEOUT_MS = 5000;
export const MEASUREMENT_END = 'The measurement has stopped';

interface MeasurementParts {
  facts: InstrumentFacts;
  savedSettings: SavedSettings;
  session: InstrumentSession;
  records: InstrumentRecords;
  refreshAfter(event: string): Promise<void>;
}

/** Starts and stops the measurements of an instrument, or the playback of a file. */
export function createInstrumentMeasurement({
  facts,
  savedSettings,
  session: { device, protocol, requireConnection, explainFailure },
  records: { dataNew, startDataParser, noteStart },
  refreshAfter,
}: MeasurementParts) {
  const isPlayback = device.connectionType === 'FILE';
  const starting = new Mutex();

  /** Follows measurements and restarts, since both save or discard unsaved settings, even if another program causes them. */
  function followSaves(): void {
    const { mode, unexpectedRestarts } = device.state;
    const noteEnd = (now: StreamingMode | null, before: StreamingMode | null) => {
      if (before === 'standard' && now === null) savedSettings.noteMeasurement(true);
    };
    watch(mode, noteEnd, { flush: 'sync' });
    watch(unexpectedRestarts, () => savedSettings.noteRestart(), { flush: 'sync' });
  }

  /** Starts a measurement, unless one is running or starting. Returns whether the instrument is measuring. */
  const startStreaming = async (mode: StreamingMode = 'standard'): Promise<boolean> =>
    starting.runExclusive(async () => {
      requireConnection();
      if (mode === 'noiseTest' && !getFirmwareSupport(facts.fwVersion).supportsNoiseTest) {
        throw new Error('Noise test requires firmware 5.0.0 or newer');
      }
      if (!device.isStreaming) await startMeasurement(mode);
      requireConnection();
      return device.isStreaming;
    });

  async function startMeasurement(mode: StreamingMode): Promise<void> {
    noteStart(true);
    try {
      await start(mode);
    } catch (error) {
      noteStart(false);
      if (isNotConnected(error) || isCriticalSystemError(error)) throw error;
      // The instrument can be measuring anyway: the answer was lost, or another program was faster.
      await explainFailure(error); // before the next command, since the instrument only remembers its last error
      if ((await device.activity.ask()) === 'measures') return;
      throw error;
    }
  }

  /** Only sends the start command, or starts the playback of a file. */
  async function start(mode: StreamingMode): Promise<void> {
    if (isPlayback) return startDataParser();
    await device.executeCommand(startCommandFor(mode), { timeout: START_TIMEOUT_MS });
    if (mode === 'standard') savedSettings.noteSaved(savedByStart);
  }

  function startCommandFor(mode: StreamingMode): InstrumentCommand {
    if (mode === 'noiseTest') return protocol.startNoiseTest();
    if (mode === 'spectrum') return protocol.startSpectrum();
    if (mode === 'fieldCalibration') return protocol.fieldcal();
    return protocol.start();
  }

  /** Stops the measurement and reads the instrument again. */
  async function stopStreaming(isSafeStop = false): Promise<true> {
    requireConnection();
    await device.stop();
    if (!(isSafeStop && isPlayback)) await refreshAfter(MEASUREMENT_END);
    dataNew.stop();
    return true;
  }

  return { followSaves, startStreaming, stopStreaming };
}
