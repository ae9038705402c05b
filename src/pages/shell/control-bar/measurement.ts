/*
 * Drives the buttons that start and stop a measurement and switch the simulated bottom track.
 * start and stop share isBusy, which is set before the first await and cleared in finally, so a
 * failure releases the buttons too. Their errors go to reportFailure, not to the caller.
 * toggleValidBt leaves isBusy alone and works on the store's own flag.
 */
import { ref } from 'vue';
import { useRouter } from 'vue-router';
import { useAppStore } from '../../../app';
import { genericInsight, LogMap, reportFailure } from '../../../core';
import { createInstrumentCommands, useInstrumentStore } from '../../../device';

/** The actions of the buttons for start, stop and the simulated bottom track. */
export function useMeasurement() {
  const appStore = useAppStore();
  const instrumentStore = useInstrumentStore();
  const router = useRouter();
  /** True until the instrument has answered: the store's flags change only then. */
  const isBusy = ref(false);

  async function start(): Promise<void> {
    isBusy.value = true;
    try {
      await instrumentStore.start();
    } catch (error) {
      await reportFailure(error, { code: LogMap.START_PARSING_FAILED, message: 'Play/start failed' });
    } finally {
      isBusy.value = false;
    }
  }

  async function stop(): Promise<void> {
    isBusy.value = true;
    try {
      if (instrumentStore.connectionType === 'FILE') await router.push({ name: 'connection' });
      await instrumentStore.stop();
    } catch (error) {
      await reportFailure(error, {
        code: LogMap.STOP_PARSING_FAILED,
        message: 'Stop failed',
        advice:
          'The instrument might still be measuring. Check the cable and the power supply, then press Stop again.',
      });
    } finally {
      appStore.resetCounter('tag');
      // Also runs after a failed stop. With the flag false, the next toggle during streaming sends
      // 'on'.
      instrumentStore.isGeneratingValidBt = false;
      isBusy.value = false;
    }
  }

  async function toggleValidBt(): Promise<void> {
    genericInsight('Using feature', { name: 'ToggleValidBt', function: 'toggleValidBt' });
    if (!instrumentStore.isStreaming) return;
    // The request is the opposite of the flag. The flag follows after the command has succeeded,
    // so a refused command can be repeated by pressing again.
    const isOn = !instrumentStore.isGeneratingValidBt;
    const isDone = await createInstrumentCommands().generateBottomTrack(isOn ? 'on' : 'off');
    if (isDone) instrumentStore.isGeneratingValidBt = isOn;
  }

  return { isBusy, start, stop, toggleValidBt };
}
