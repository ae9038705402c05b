/*
 * Reads the logs of an instrument one after the other and turns them into files for the support
 * archive. A failure that a read returns doesn't stop the loop: whatever arrived is still packed,
 * and the failure becomes a sentence for the user. The caller owns `progress` and `shortcomings`,
 * which are changed in place, while the files are returned.
 */
import {
  errorText,
  genericError,
  isErrorOfKind,
  isNotConnected,
  isRefused,
  isTimeout,
  LogMap,
} from '../../core';
import { readInstrumentLog, type Instrument, type InstrumentLogKind } from '../../device';
import type { PackedFile } from './pack-files';
import type { SupportFileProgress } from './progress';

interface InstrumentLogEntry {
  kind: InstrumentLogKind;
  name: string;
  fileName: string;
  progressKey: keyof SupportFileProgress;
}

/** The logs in the order in which they are read. */
const instrumentLogs: readonly InstrumentLogEntry[] = [
  { kind: 'SYSLOG', name: 'System Log', fileName: 'SystemLog.log', progressKey: 'system' },
  { kind: 'ASSERT', name: 'Assert Log', fileName: 'AssertLog.log', progressKey: 'assert' },
  { kind: 'DVL', name: 'DVL Log', fileName: 'DVLLog.log', progressKey: 'dvl' },
];

/**
 * Completes a sentence such as "DVL Log is incomplete: the instrument stopped responding".
 * Failures of other kinds keep their own text.
 */
function explain(failure: unknown): string {
  if (isTimeout(failure)) return 'the instrument stopped responding';
  if (isNotConnected(failure)) return 'the connection to the instrument was lost';
  if (isRefused(failure)) return 'the instrument refused to send it';
  if (isErrorOfKind(failure, 'ChecksumError')) return 'it was damaged during the transfer';
  return errorText(failure);
}

/** Reads one log after the other. Missing or truncated logs are reported in the application's log and in `shortcomings`. */
export async function collectInstrumentLogs(
  { device }: Instrument,
  progress: SupportFileProgress,
  shortcomings: string[],
): Promise<PackedFile[]> {
  const files: PackedFile[] = [];
  for (const { kind, name, fileName, progressKey } of instrumentLogs) {
    const onProgress = (fraction: number) => (progress[progressKey] = fraction);
    // Checked again before each log, because measuring can begin between two reads.
    const { chunks, failure } = device.isStreaming
      ? { chunks: [], failure: new Error('the instrument had started measuring') }
      : await readInstrumentLog(device, kind, onProgress);
    // A log that was read without failure is packed even if it is empty. A failed read without
    // data adds no file.
    if (failure === undefined || chunks.length > 0) files.push({ name: fileName, content: new Blob(chunks) });
    if (failure !== undefined) {
      const state = chunks.length > 0 ? 'incomplete' : 'missing';
      shortcomings.push(`${name} is ${state}: ${explain(failure)}`);
      const message = `Error while downloading log: ${kind}`;
      void genericError(failure, { code: LogMap.SAVE_ZIP_ERROR, notifyOptions: { message } });
    }
    // Also set after a failure, or the overall fraction could not reach 1.
    progress[progressKey] = 1;
  }
  return files;
}
