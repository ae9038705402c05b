import { watch } from 'vue';
import { errorText, genericLog, isTimeout, LogMap, reportSavedFile, sleep, withTimeout } from '../core';
import type { Activity } from './activity/activity';
import { STOP_PAUSE_MS } from './activity/activity-state';
import type { Device, DeviceStateRefs } from './types';
import { pumpData } from './link/data-pump';
import { dataReaderOf, requireInstrumentLink, requireLink, type CurrentLink } from './link/device-link';
import { openRecordingJournal } from './link/journal/recording-journal';
import { PlaybackPace } from './link/playback-pace';
import { startRecording, type Recording } from './link/recorder';

/** After this time, a hanging disk no longer delays the instrument or the next link. Saving the file continues. */
const SAVE_LIMIT_MS = 30_000;

interface DeviceStreaming extends Pick<
  Device,
  'startDataParser' | 'endDataParser' | 'pausePlayback' | 'stop' | 'startRecorder' | 'stopRecorder'
> {
  /**
   * Stops a running recording. Resolves when all recordings are saved, or when that takes too long.
   * @param isLinkLost the question whether to reconnect names the file, so no notice is needed
   */
  endRecording(isLinkLost?: boolean): Promise<void>;
}

export function createDeviceStreaming(
  state: DeviceStateRefs,
  current: CurrentLink,
  activity: Activity,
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

  async function endRecording(isLinkLost = false): Promise<void> {
    if (recording) {
      const { handle } = recording.file;
      const saving = recording.stop();
      saved = saving;
      state.isSavingRecording.value = true;
      state.isRecordingSaved.value = false;
      state.recordingFile.value = '';
      void saving.then(async (isComplete) => {
        if (saved === saving) {
          state.isSavingRecording.value = false;
          state.isRecordingSaved.value = isComplete;
        }
        if (!isComplete || !handle) return;
        const name = await reportSavedFile('The recording', handle, isLinkLost);
        if (saved === saving) state.recordingFile.value = name;
      });
      forgetRecording(recording);
    }
    await withTimeout(SAVE_LIMIT_MS, saved).catch(() => console.log('A recording is still being saved'));
  }

  async function sendStop(): Promise<boolean> {
    try {
      return (await runTextCommand('STOP\r\n')).success;
    } catch (error) {
      if (isTimeout(error) && (await activity.awaitEnd())) return true;
      throw error;
    }
  }

  async function stopMeasurement(): Promise<void> {
    await endRecording();
    if (await sendStop()) {
      void genericLog('Instrument stopped', { level: 'INFO', code: LogMap.DEVICE_STOPPED, notifyUser: true });
      return;
    }
    const reason = await runTextCommand('GETERROR\r\n').then((reply) => reply.textResponse, errorText);
    if ((await activity.ask()) === 'measures')
      throw new Error(`The instrument is still measuring: ${reason}`);
  }

  // Independent of what has ended the measurement: later data doesn't belong to it.
  watch(
    state.isStreaming,
    (isStreaming) => {
      if (isStreaming) return;
      endDataParser();
      void endRecording();
    },
    { flush: 'sync' },
  );

  return {
    async startDataParser(stage, callback) {
      if (pump) throw new Error('Parser is already active');
      const link = requireLink(current, 'Not connected to instrument or Hex');
      const controller = new AbortController();
      const { signal } = controller;
      pump = controller;
      pace = new PlaybackPace(signal);
      const isFile = link.type === 'FILE';
      if (isFile) activity.play();
      const onRecords = () => {
        if (!isFile) activity.handleRecords();
      };
      await pumpData({ link, stage, callback, pace, signal, onRecords });
      if (!isFile || link !== current.value) return;
      if (pump === controller) endDataParser();
      if (!pump) activity.endPlay(); // the file has ended or can't be read: it can be played again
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
        activity.endPlay();
        return true;
      }
      try {
        await stopMeasurement();
      } finally {
        await sleep(STOP_PAUSE_MS);
      }
      // The OK was hidden by a truncated record, or was the answer to another line.
      if (state.isStreaming.value) await activity.ask(false).catch(() => {}); // link-loss.ts reports a closed link
      const isSameLink = link === current.value;
      if (isSameLink && state.isStreaming.value) throw new Error('The instrument is still measuring');
      return true;
    },

    startRecorder(file, onlyWhileStreaming = true) {
      if (recording) throw new Error('Is already recording');
      const link = requireInstrumentLink(current, 'Not connected to instrument');
      const started = startRecording({
        reader: dataReaderOf(link),
        file,
        journal: openRecordingJournal('.talvane', file.handle),
        isWanted: () => !onlyWhileStreaming || state.isStreaming.value,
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
