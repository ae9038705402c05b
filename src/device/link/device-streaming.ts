import { errorText, genericLog, LogMap, reportFailure, sleep, withTimeout } from '../../core';
import type { Device, DeviceStateRefs } from '../types';
import { pumpData } from './data-pump';
import {
  dataReaderOf,
  requireInstrument,
  requireLink,
  type CurrentLink,
  type InstrumentLink,
} from './device-link';
import { openRecordingJournal } from './journal/recording-journal';
import { PlaybackPace } from './playback-pace';
import { startRecording, type Recording } from './recorder';

/** The instrument finishes its measurement in this time. */
const STOP_PAUSE_MS = 2000;
/** By then an answer has arrived to its end: what still comes is data. */
const ANSWER_REST_MS = 500;
/** A disk that hangs holds up neither the instrument nor the next link; the file is saved on its own then. */
const SAVE_LIMIT_MS = 30_000;

interface DeviceStreaming extends Pick<
  Device,
  'startDataParser' | 'endDataParser' | 'pausePlayback' | 'stop' | 'startRecorder' | 'stopRecorder'
> {
  /** Ends a recording, if one runs. Settles when every recording is safe in its file, or takes too long. */
  endRecording(): Promise<void>;
}

async function isSendingData(link: InstrumentLink): Promise<boolean> {
  await sleep(ANSWER_REST_MS);
  const data = dataReaderOf(link).getCopyReader().readStream.getReader();
  const next = await withTimeout(STOP_PAUSE_MS, data.read()).catch(() => undefined);
  void data.cancel();
  return next?.done === false; // the link may have ended instead
}

export function createDeviceStreaming(
  state: DeviceStateRefs,
  current: CurrentLink,
  runTextCommand: Device['executeStringCommandWaitAck'],
): DeviceStreaming {
  let pump: AbortController | undefined;
  let pace: PlaybackPace | undefined;
  let recording: Recording | undefined;
  let saved: Promise<unknown> = Promise.resolve();

  function endDataParser(): void {
    pump?.abort();
    pump = undefined;
  }

  function forgetRecording(ended: Recording): void {
    if (recording !== ended) return;
    recording = undefined;
    state.isRecording.value = false;
  }

  async function endRecording(): Promise<void> {
    if (recording) {
      const saving = recording.stop();
      saved = saving;
      state.isSavingRecording.value = true;
      state.isRecordingSaved.value = false;
      void saving.then((isComplete) => {
        if (saved !== saving) return;
        state.isSavingRecording.value = false;
        state.isRecordingSaved.value = isComplete;
      });
      forgetRecording(recording);
    }
    await withTimeout(SAVE_LIMIT_MS, saved).catch(() => console.log('A recording is still being saved'));
  }

  async function stopMeasurement(link: InstrumentLink): Promise<void> {
    await endRecording();
    const { success } = await runTextCommand('STOP\r\n');
    if (success) {
      void genericLog('Instrument stopped', { level: 'INFO', code: LogMap.DEVICE_STOPPED, notifyUser: true });
    } else {
      const reason = await runTextCommand('GETERROR\r\n').then((reply) => reply.textResponse, errorText);
      if (await isSendingData(link)) throw new Error(`The instrument still measures: ${reason}`);
      const message = 'STOP command returned ERROR';
      void reportFailure(`STOP failed with '${reason}'`, { code: LogMap.COMMAND_ERROR, message });
    }
    endDataParser();
  }

  return {
    async startDataParser(stage, callback) {
      if (pump) throw new Error('Parser is already active');
      const link = requireLink(current, 'Not connected to instrument or Hex');
      const own = new AbortController();
      pump = own;
      pace = new PlaybackPace(own.signal);
      await pumpData(link, stage, callback, pace, own.signal);
      if (link.type !== 'FILE' || link !== current.value) return;
      if (pump === own) endDataParser();
      if (!pump) state.mode.value = null; // the file has come to its end, or can't be read: it can be played again
    },

    endDataParser,

    pausePlayback(isPaused) {
      if (isPaused) pace?.pause();
      else pace?.resume();
    },

    async stop() {
      const link = requireLink(current, 'Not connected to instrument or Hex');
      if (link.type === 'FILE') {
        endDataParser();
      } else {
        try {
          await stopMeasurement(link);
        } finally {
          await sleep(STOP_PAUSE_MS);
        }
      }
      if (link === current.value) state.mode.value = null; // a new link may have come during the pause
      return true;
    },

    startRecorder(file, onlyWhileStreaming = true) {
      if (recording) throw new Error('Is already recording');
      const link = requireInstrument(current, 'Not connected to instrument');
      const started = startRecording({
        reader: dataReaderOf(link),
        file,
        journal: openRecordingJournal('.talvane', file.handle),
        // The first records come together with the answer to the start command.
        isWanted: () => !onlyWhileStreaming || state.isStreaming.value || pump !== undefined,
        onEnd: () => forgetRecording(started),
      });
      recording = started;
      state.isRecording.value = true;
    },

    async stopRecorder() {
      if (!recording) throw new Error('Is not recording');
      void endRecording();
      await saved;
    },
    endRecording,
  };
}
