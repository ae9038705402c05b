/*
 * Converts a debug recording in a worker and turns the outcome into notices and one of three
 * results. The user picks the output first; then the worker runs under an abort signal that the
 * tracked conversion can trigger, while progress and warnings come back through callbacks. A
 * canceled run comes back as undefined and a failed one as an exception, and in both cases the
 * output is discarded before the caller hears of it. A finished run can still count as failed,
 * depending on how the recording ended and whether anything was written.
 */
import { shallowRef, type ShallowRef } from 'vue';
import type { convertDebugRecording, DebugConversionResult } from '../../conversion/page-side';
import {
  explainFileError,
  formatBytes,
  genericInsight,
  genericLog,
  LogMap,
  reportFailure,
  type FileType,
} from '../../core';
import { runInWorker } from '../../core/workers';
import { trackUnfinishedFile } from '../../device';
import { discardOutput, pickOutputFile, lostInputText } from './output-file';
import { trackConversion } from './running-conversions';

const createDebugWorker = () =>
  new Worker(new URL('./debug-recording.worker.ts', import.meta.url), { type: 'module' });

export interface DebugConversionNotice {
  message: string;
  /** "debug" means a warning. */
  level: 'debug' | 'info' | 'error';
}

const outputType: FileType = {
  description: 'Talvane data Files',
  accept: { 'application/text-plain': ['.199.talvane'] }, // a shorter ending would also match the recordings
};

const defects = {
  cut: 'More data expected at the end of the file',
  damaged: 'Given CRC32 does not match calculated CRC32',
};

/** Returns the last notice of a conversion, which describes its output. */
function describeOutput(
  { ending, records, bytesHandled, isOutputEmpty }: DebugConversionResult,
  { size }: File,
  outputName: string,
) {
  if (isOutputEmpty) {
    const caption = 'The recording contains no intact record.';
    return { message: `Nothing was written to ${outputName}`, caption, color: 'warning' };
  }
  // With 655 of 1000 bytes handled this gives 66%. The `|| 1` keeps an empty file from dividing by
  // zero.
  const amount = `${records} parts | ${Math.round((100 * bytesHandled) / (size || 1))}%`;
  const message = `${formatBytes(bytesHandled, 2)} written to ${outputName} (${amount})`;
  // A recording that is merely cut at its end gets the plain message, without a warning.
  if (ending !== 'damaged') return { message };
  const caption = 'The file is incomplete: it ends before the first damaged record.';
  return { message, caption, color: 'warning' };
}

type DebugConversionEnd = 'success' | 'cancel' | 'fail';

/** Converts debug recordings into plain data files, one at a time. */
export function createDebugConverter() {
  /** From 0 to 1; 0 if no conversion is running. */
  const progress = shallowRef(0);
  const message: ShallowRef<DebugConversionNotice | undefined> = shallowRef();

  /** @param chosen all recordings that the user has chosen, none of which may be the output */
  async function convertDebugTo199(
    file: File,
    chosen: readonly File[] = [file],
  ): Promise<DebugConversionEnd> {
    genericInsight('Using feature', {
      name: 'File conversion',
      type: 'DebugTo199',
      function: 'convertDebugTo199',
    });
    // Only the first ".debug" is replaced: "a.debug.talvane" becomes "a.199.talvane". A name
    // without it is proposed unchanged.
    const outputName = file.name.replace('.debug', '.199');
    try {
      const output = await pickOutputFile(outputName, outputType, chosen);
      if (!output) return 'cancel';
      // Each conversion has its own controller, since an aborted signal can't be used again.
      const canceller = new AbortController();
      const work = convertTo(output, file, chosen, canceller.signal);
      const result = await trackConversion(() => canceller.abort(), work);
      if (!result) return 'cancel';
      return reportResult(result, file, outputName) ? 'success' : 'fail';
    } catch (error) {
      // A lost input takes precedence over the general explanation of the error, which is still
      // passed on as advice.
      const lostInput = lostInputText(error);
      const cause = explainFileError(error);
      message.value = {
        message: lostInput ?? cause ?? ((error instanceof Error && error.message) || 'Unknown error'),
        level: 'error',
      };
      await reportFailure(error, {
        code: LogMap.FILE_EXPORT_ERROR,
        message: lostInput ?? 'Error parsing debug data',
        advice: cause,
      });
      return 'fail';
    } finally {
      // Runs after every outcome, including a canceled choice of the output, so that no progress
      // is left over for the next file.
      progress.value = 0;
      message.value = undefined;
    }
  }

  /** Returns undefined if the conversion was canceled. */
  async function convertTo(
    output: FileSystemFileHandle,
    file: File,
    chosen: readonly File[],
    signal: AbortSignal,
  ): Promise<DebugConversionResult | undefined> {
    try {
      const result = await trackUnfinishedFile(output, () =>
        runInWorker<typeof convertDebugRecording>(
          createDebugWorker,
          { file, output },
          { signal, onProgress: (fraction) => (progress.value = fraction), onMessage: warnOfConfiguration },
        ),
      );
      // The worker can finish normally without having written a record, so this case needs its own
      // cleanup besides the one for errors.
      if (result.isOutputEmpty) await discardOutput(output, chosen);
      return result;
    } catch (error) {
      // Comes before the check of the signal, because a canceled conversion leaves an output
      // behind just as a failed one does.
      await discardOutput(output, chosen);
      if (signal.aborted) return undefined;
      throw error;
    }
  }

  // Doesn't look at what the worker sends: each message during the conversion counts as this one
  // warning.
  function warnOfConfiguration(): void {
    void genericLog('Config string missing in debug file', {
      level: 'DEBUG',
      code: LogMap.FILE_EXPORT_WARNING,
    });
    message.value = {
      message: 'Instrument config is missing or corrupt in the debug file. Conversion continued without it.',
      level: 'debug',
    };
  }

  /** Reports the result. Returns true if the readable part of the recording was converted. */
  function reportResult(result: DebugConversionResult, file: File, outputName: string): boolean {
    const { ending, isOutputEmpty } = result;
    // An ending of "cut" with some output is still a success and yields only a warning; damage or
    // an empty output is a failure.
    const isFailed = ending === 'damaged' || isOutputEmpty;
    if (ending !== 'complete' || isFailed) {
      // A complete recording without output has no defect of its own and borrows the text for
      // "cut", shown at the level "error".
      const text = defects[ending === 'complete' ? 'cut' : ending];
      message.value = { message: text, level: isFailed ? 'error' : 'debug' };
      void genericLog('Read warning', {
        level: 'DEBUG',
        code: LogMap.FILE_EXPORT_WARNING,
        notifyUser: true,
        notifyOptions: { message: text },
      });
    }
    void genericLog('199 export complete', {
      level: 'INFO',
      code: LogMap.FILE_EXPORT_OK,
      notifyUser: true,
      notifyOptions: describeOutput(result, file, outputName),
    });
    return !isFailed;
  }

  return { convertDebugTo199, progress, message };
}
