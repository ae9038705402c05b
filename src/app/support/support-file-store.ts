import { defineStore } from 'pinia';
import { computed, ref, shallowRef } from 'vue';
import { errorText, explainFileError, genericLog, isCancelled, LogMap, reportFailure } from '../../core';
import { useInstrumentStore } from '../../device';
import { useCommandLineStore } from '../command-line/command-line-store';
import { noProgress, overallFraction } from './progress';
import { createSupportFile } from './support-file';

/** The result of collecting the data. */
type CollectionEnd = 'saved' | 'cancelled' | 'failed';

/** Collects the data for the support file, independent of the open page. */
export const useSupportFileStore = defineStore('supportFileStore', () => {
  const instrumentStore = useInstrumentStore();
  const commandLine = useCommandLineStore();

  const isCollecting = shallowRef(false);
  /** A dialog shows the result, so no notice is needed. */
  const isFollowed = shallowRef(false);
  const progress = ref(noProgress());
  const fileCount = shallowRef(2);
  /** One sentence for each thing that is missing in the last file. */
  const shortcomings = shallowRef<string[]>([]);

  const instrument = computed(() => (instrumentStore.hasLiveInstrument ? instrumentStore.instrument : null));

  async function reportEnd(): Promise<void> {
    const isComplete = shortcomings.value.length === 0;
    await genericLog(isComplete ? 'The support file is ready' : 'The support file is ready but incomplete', {
      code: LogMap.FILE_EXPORT_OK,
      notifyUser: true,
      notifyOptions: isComplete ? {} : { type: 'warning', caption: shortcomings.value.join('. ') },
    });
  }

  async function collect(): Promise<CollectionEnd> {
    if (isCollecting.value) return 'cancelled';
    isCollecting.value = true;
    progress.value = noProgress();
    fileCount.value = instrument.value ? 6 : 2;
    const source = { instrument: instrument.value, getHistory: commandLine.getHistoryCopy };
    try {
      const lacking = await createSupportFile(source, progress.value);
      if (!lacking) return 'cancelled';
      shortcomings.value = lacking;
      if (!isFollowed.value) await reportEnd();
      return 'saved';
    } catch (error) {
      await reportFailure(error, {
        code: LogMap.GENERIC_ERROR,
        message: 'Failed to download and zip all log entries',
        advice: explainFileError(error) ?? errorText(error),
      });
      return isCancelled(error) ? 'cancelled' : 'failed';
    } finally {
      isCollecting.value = false;
    }
  }

  return {
    isCollecting,
    isFollowed,
    /** The instrument whose logs are collected; null if no instrument accepts commands. */
    instrument,
    fraction: computed(() => overallFraction(progress.value, fileCount.value)),
    shortcomings,
    collect,
  };
});
