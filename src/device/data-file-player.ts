import {
  dataFiles,
  explainFileError,
  genericInsight,
  LogMap,
  pickFiles,
  reportFailure,
  sleep,
} from '../core';
import { useInstrumentStore } from './instrument/instrument-store';
import { useConnectionStore } from './connection/connection-store';

const DEMO_FILE = 'datafiles/demo.talvane';

interface Router {
  push(route: { name: string }): Promise<unknown>;
}

type OpenFile = () => ReadableStream<Uint8Array> | Promise<ReadableStream<Uint8Array>>;

async function openDemoFile(): Promise<ReadableStream<Uint8Array>> {
  const { ok, body } = await fetch(DEMO_FILE);
  if (!ok || !body) throw new Error('Default data file has no data.');
  return body;
}

/** Plays a recorded data file in place of a live instrument. Both operations report their own failures. */
export function createDataFilePlayer(router: Router) {
  const connectionStore = useConnectionStore();
  const instrumentStore = useInstrumentStore();

  async function disconnectInstrument(): Promise<void> {
    if (instrumentStore.isInstrumentConnected) await connectionStore.disconnect();
  }

  async function play(filePath: string, openFile: OpenFile): Promise<void> {
    const fileConnection = await openFile();
    await connectionStore.setFileConnection({
      type: 'FILE',
      connectOptions: { filePath },
      fileConnection,
      reopen: openFile,
      // While the file is being played, the player has locked the stream, and cancels it itself.
      disconnectAll: () => fileConnection.cancel().catch(() => {}),
    });
    await sleep(10);
    await instrumentStore.start();
    await router.push({ name: 'connection' });
  }

  function report(error: unknown, message: string): Promise<void> {
    return reportFailure(error, {
      code: LogMap.FILE_PLAYBACK_FAILED,
      message,
      advice: explainFileError(error),
    });
  }

  return {
    /** Plays a file that the user chooses. */
    async loadHex(): Promise<void> {
      await disconnectInstrument();
      try {
        const [file] = await pickFiles(dataFiles());
        if (!file) throw new Error('No file selected'); // reported to the user, since the instrument is already disconnected
        genericInsight('Using feature', { name: 'File playback', function: 'loadHex' });
        await play(file.name, () => file.stream());
      } catch (error) {
        await report(error, 'Could not load hex file');
      }
    },

    /** Plays the demonstration file of the application. */
    async runDefaultHex(): Promise<void> {
      await disconnectInstrument();
      try {
        genericInsight('Using feature', { name: 'File playback demo', function: 'runDefaultHex' });
        await play(DEMO_FILE, openDemoFile);
      } catch (error) {
        await report(error, 'Could not start default hex file');
      }
    },
  };
}
