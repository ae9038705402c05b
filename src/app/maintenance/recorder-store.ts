import { defineStore } from 'pinia';
import { computed, ref, shallowRef } from 'vue';
import { isCancelled, LogMap, reportFailure, reportSavedFile } from '../../core';
import {
  createInstrumentCommands,
  downloadRecorderFile,
  freshStatus,
  useInstrumentStore,
  type RecorderFileEntry,
  type RecordingSource,
} from '../../device';
import { useAppStore } from '../app-store/app-store';
import { nameOf } from './instrument-name';
import {
  hasInstrumentConfig,
  isSameFile,
  linkedRanges,
  wholeRanges,
  withDebugSizes,
  type ByteRange,
  type ByteRanges,
  type ListedFile,
} from './recorder-files';

const CANCELED = 'Download canceled by user.';

const nothingReceived = () => ({ sensor: 0, debug: 0 });

/** The files on the instrument's recorder, and the download of a file. A download continues if its page is closed. */
export const useRecorderStore = defineStore('recorderStore', () => {
  const appStore = useAppStore();
  const instrumentStore = useInstrumentStore();

  const files = shallowRef<readonly ListedFile[]>([]);
  const isRetrieving = shallowRef(false);
  /** Whether the list of files could not be read. */
  const isListUnknown = shallowRef(false);
  const isErasing = computed(() => instrumentStore.instrument?.isErasing ?? false);

  const selected = shallowRef<RecorderFileEntry | null>(null);
  const ranges = shallowRef<ByteRanges>({ sensor: { min: 0, max: 0 }, debug: { min: 0, max: 0 } });

  const downloading = shallowRef<RecordingSource | null>(null);
  const received = ref(nothingReceived());
  const status = shallowRef(freshStatus());
  const cancel = shallowRef(false);
  /** Whether the page that shows the result of a download is open. If not, a failure needs a notice. */
  const isPageOpen = shallowRef(false);
  const isBusy = computed(() => downloading.value !== null || isErasing.value);

  let latestRead = 0;

  /** Reports a failure and returns undefined if the list cannot be read. */
  async function listFiles(fileSource?: 1): Promise<ListedFile[] | undefined> {
    try {
      const commands = createInstrumentCommands();
      return await (fileSource ? commands.listFiles({ fileSource }) : commands.listFiles());
    } catch (error) {
      const message = fileSource ? 'Could not read debug file list.' : 'Could not read file list';
      await reportFailure(error, { code: LogMap.FILE_DOWNLOAD_ERROR, message });
      return undefined;
    }
  }

  /** Clears the list and shows that the list is being retrieved. */
  function awaitLists(): void {
    if (isBusy.value) return;
    isRetrieving.value = true;
    files.value = [];
    instrumentStore.hasFiles = false;
  }

  async function readLists(): Promise<void> {
    if (isBusy.value || instrumentStore.isStreaming) return;
    const read = ++latestRead;
    awaitLists();
    const sensorFiles = await listFiles();
    const debugFiles = sensorFiles?.length ? await listFiles(1) : [];
    if (read !== latestRead) return; // a later call is reading the lists
    files.value = withDebugSizes(sensorFiles ?? [], debugFiles ?? []);
    isListUnknown.value = sensorFiles === undefined;
    instrumentStore.hasFiles = files.value.length > 0;
    isRetrieving.value = false;
    if (!files.value.some((file) => selected.value && isSameFile(file, selected.value))) select(null);
  }

  function select(file: ListedFile | null): void {
    if (isBusy.value) return;
    received.value = nothingReceived();
    status.value = freshStatus();
    selected.value = file && { ...file, hasInstrumentConfig: hasInstrumentConfig(file, files.value) };
    if (file) ranges.value = wholeRanges(file);
  }

  function chooseRange(source: RecordingSource, range: ByteRange): void {
    if (selected.value) ranges.value = linkedRanges(selected.value, source, range);
  }

  let lastDownload: Promise<void> | undefined;
  function download(source: RecordingSource): Promise<void> {
    const file = selected.value;
    if (!file || isBusy.value) return Promise.resolve();
    return (lastDownload = runDownload(file, source));
  }

  async function runDownload(file: RecorderFileEntry, source: RecordingSource): Promise<void> {
    if (!appStore.showDeveloper) ranges.value = wholeRanges(file);
    const { min, max } = ranges.value[source];
    const { serialNumber } = instrumentStore.id; // at the end, a different instrument can be connected
    cancel.value = false;
    status.value = freshStatus();
    downloading.value = source;
    const count = computed({
      get: () => received.value[source],
      set: (bytes) => (received.value = { ...nothingReceived(), [source]: bytes }),
    });
    const output = await downloadRecorderFile(file, min, max - min, source, count, status, cancel);
    downloading.value = null;
    const { message, details, advice = 'Download the file again.' } = status.value;
    for (const line of details) console.log(line);
    const { isInstrumentConnected, isStreaming } = instrumentStore;
    const isSeen = isPageOpen.value && isInstrumentConnected && !isStreaming; // otherwise a message covers the page
    if (!message && output) void reportSavedFile('The download', output, isSeen);
    if (message && message !== CANCELED && !isSeen) {
      await reportFailure(new Error(message), {
        code: LogMap.FILE_DOWNLOAD_ERROR,
        message: `The download of file ${file.fileId} from ${nameOf(serialNumber)} is incomplete`,
        advice,
      });
    }
  }

  function cancelDownload(): void {
    cancel.value = true;
    status.value = { ...freshStatus(), message: CANCELED };
  }

  /** Erases all recordings. The page that shows the files notices this and reads the list again. */
  async function erase(): Promise<void> {
    if (isBusy.value) return;
    try {
      await createInstrumentCommands().formatRecorder(); // reports its own failure
    } catch (error) {
      if (!isCancelled(error)) console.error(error);
    }
  }

  return {
    files,
    isRetrieving,
    isListUnknown,
    isErasing,
    selected,
    ranges,
    downloading,
    received,
    status,
    isPageOpen,
    isBusy,
    isCanceling: computed(() => downloading.value !== null && cancel.value),
    awaitLists,
    readLists,
    select,
    chooseRange,
    download,
    /** Resolves when the file of the last download is complete. An interrupted download keeps the received data. */
    endOfDownload: async () => lastDownload,
    cancelDownload,
    erase,
  };
});
