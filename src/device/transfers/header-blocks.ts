import { answerEndOfLine } from '../../basics';
import { errorOfKind, errorText, genericError, isCancelled, isTimeout, LogMap } from '../../core';
import { RecordCutter, soundHeaders } from '../../records';
import { refusedError } from '../errors';
import { useInstrumentStore } from '../instrument/instrument-store';
import type { Bytes, Conversation } from '../types';
import { LATE_PART_MS, TRIES } from './file-part';
import { converseWhileIdle } from './idle-device';
import { requireIdleDevice } from './idle-instrument';
import { addDetails, type DownloadProgress, type RecordingSource } from './recorder-file';

const SILENCE_MS = 1000;
/** An instrument that answers other questions, but not this one, has no configuration. */
const MAX_TIMES_SENT = 3;
const STRING_DATA = 0xa0;
/** The size of two records of the maximum size. More data is not an answer. */
const MAX_BYTES = 2 * 65_536;
/** The source whose configuration is in a text record, by the record's family. */
const families = new Map<number, RecordingSource>([
  [0x20, 'sensor'],
  [0x16, 'debug'],
  [0x10, 'debug'],
]);

const missing: Record<RecordingSource, readonly [message: string, detail: string]> = {
  sensor: ['No sensor data header blocks found.', 'Header block matching family ids 0x20 not found.'],
  debug: ['No debug header blocks found.', 'Header block matching family ids 0x10 or 0x16 not found.'],
};

type Configurations = Partial<Record<RecordingSource, Bytes>>;

/** The answer consists only of records. The last one contains the DVL's configuration. */
async function readConfigurations({ readSome }: Conversation, found: Configurations): Promise<void> {
  const cutter = new RecordCutter(soundHeaders);
  for (let received = 0; !found.debug;) {
    if (received > MAX_BYTES)
      throw errorOfKind('UnexpectedReplyError', 'The instrument sent other data instead');
    const chunk = await readSome();
    if (received === 0 && answerEndOfLine(chunk) === 'ERROR') throw refusedError('DOWNLOAD: ERROR');
    received += chunk.length;
    cutter.add(chunk);
    while (cutter.next()) {
      const { bytes, start, end, isIntact } = cutter;
      const source = bytes[start + 2] === STRING_DATA ? families.get(bytes[start + 3]) : undefined;
      if (source && isIntact) found[source] = bytes.slice(start, end);
    }
  }
}

/**
 * Downloads the configuration of a recording, as the record at the beginning of a data file. Returns an empty array
 * if there is none, with the reason in the status.
 */
export async function downloadHeaderBlocks(
  request: string,
  source: RecordingSource,
  { status, cancel, signal }: DownloadProgress,
): Promise<Bytes> {
  const found: Configurations = {};
  let timesSent = 0;
  const ask = () =>
    converseWhileIdle(
      requireIdleDevice(),
      async (conversation) => {
        timesSent++;
        await conversation.send(request);
        await readConfigurations(conversation, found);
      },
      { silenceMs: SILENCE_MS, signal, lateAnswerMs: LATE_PART_MS },
    );
  try {
    for (let triesLeft = TRIES - 1; ; triesLeft--) {
      try {
        await ask();
        break;
      } catch (error) {
        const isLost = isTimeout(error) && !found[source] && timesSent < MAX_TIMES_SENT;
        if (!isLost || triesLeft === 0 || cancel.value) throw error;
        await useInstrumentStore().requireSameInstrument();
      }
    }
  } catch (error) {
    if (cancel.value) return new Uint8Array();
    if (isCancelled(error)) throw error; // a different instrument has answered
    const message = 'Could not download header blocks.';
    void genericError(error, { code: LogMap.FILE_DOWNLOAD_ERROR, notifyOptions: { message } });
    status.value = addDetails({ ...status.value, message }, errorText(error));
  }
  const configuration = found[source];
  if (configuration) return configuration;
  const [message, detail] = missing[source];
  status.value = addDetails({ ...status.value, message }, detail);
  return new Uint8Array();
}
