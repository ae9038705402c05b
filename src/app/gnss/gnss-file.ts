import {
  dataFiles,
  discardFile,
  explainFileError,
  formatDate,
  LogMap,
  openFile,
  pickFileToSave,
  reportFailure,
  reportSavedFile,
  withTimeout,
  type Failure,
  type OpenedFile,
} from '../../core';
import { createRecordingWriter, openRecordingJournal, type RecordingWriter } from '../../device';
import { useGnssStore } from './gnss-store';

/** After this time, the application closes even if the disk is hanging. */
const SAVE_LIMIT_MS = 30_000;

const ADVICE = 'Free up some space on the disk, or save to another disk.';
const failures: { write: Failure; close: Failure } = {
  write: {
    code: LogMap.RECORDING_GPS_DATA_FAILED,
    message: 'Saving GNSS data to the file failed',
    advice: ADVICE,
  },
  close: {
    code: LogMap.CLOSE_GPS_WRITER_FAILED,
    message: 'Unexpected error closing the GNSS file',
    advice: ADVICE,
  },
};

/** The file to which the receiver's data is saved while `gnssRecordingToFile` is true. */
export function createGnssFile() {
  const gnssStore = useGnssStore();
  let writer: RecordingWriter | undefined;
  let output: FileSystemFileHandle | undefined;
  let saved: Promise<unknown> = Promise.resolve();

  async function pickFile(): Promise<{ handle?: FileSystemFileHandle; file?: OpenedFile }> {
    let handle: FileSystemFileHandle | undefined;
    try {
      const name = `gnss-${formatDate(new Date(), 'compact', false)}.txt`;
      handle = await pickFileToSave(name, dataFiles('.txt'));
      return { handle, file: handle && (await openFile(handle)) };
    } catch (error) {
      await reportFailure(error, {
        code: LogMap.RECORDING_GPS_DATA_FAILED,
        message: 'Could not start GNSS recorder',
        advice: explainFileError(error) ?? 'Choose another location for the file.',
      });
      return { handle };
    }
  }

  async function createGnssWriter(): Promise<void> {
    const { handle, file } = await pickFile();
    // The receiver may have disconnected while the user chose the file.
    if (file && gnssStore.gnssRecordingToFile) {
      output = handle;
      writer = createRecordingWriter({
        file,
        journal: openRecordingJournal('.txt', handle),
        onFailure: () => (gnssStore.gnssRecordingToFile = false),
        endsWithFile: true,
        failures,
      });
    } else {
      gnssStore.gnssRecordingToFile = false;
      if (handle) await discardFile(handle, file);
    }
  }

  async function save(finished: RecordingWriter, quiet: boolean, handle?: FileSystemFileHandle) {
    if ((await finished.close()) && handle) void reportSavedFile('The GNSS data', handle, quiet);
  }

  /** Resolves when the file is complete. `quiet`: doesn't notify the user of the file. */
  async function closeGnssWriter({ quiet = false } = {}): Promise<void> {
    if (writer) {
      const saving = (saved = Promise.all([saved, save(writer, quiet, output)]));
      gnssStore.isSavingFile = true;
      void saving.finally(() => (gnssStore.isSavingFile = saved !== saving));
    }
    writer = undefined;
    await withTimeout(SAVE_LIMIT_MS, saved).catch(() => console.log('A GNSS file is still being saved'));
  }

  return {
    createGnssWriter,
    closeGnssWriter,
    write: (bytes: Uint8Array) => writer?.add(bytes as Uint8Array<ArrayBuffer>),
  };
}
