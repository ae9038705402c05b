/*
 * Turns the page's `error` and `unhandledrejection` events into log records. Each handler builds a
 * record and hands it to `report`, which first waits for the given `addLog` and then sends the
 * exception to telemetry. The handlers don't wait for `report`, so it catches its own failures; a
 * rejection escaping from it would itself raise an `unhandledrejection` event.
 */
import { trackException } from '../telemetry/telemetry';
import { isCancelled } from '../../basics';
import { withoutSecrets } from './clean-copy';
import { LogMap } from './log-map';
import type { AppLogger, PartialLogRecord } from './types';

interface Place {
  source: string;
  lineno: number;
  colno: number;
}

async function report(
  addLog: AppLogger['addLog'],
  record: PartialLogRecord & { code: number },
  error: unknown,
): Promise<void> {
  try {
    await addLog(record);
    // The message can be an `Error`, which `String` turns into text such as "TypeError: x" before
    // it is cleaned.
    const { message } = withoutSecrets(new Error(String(record.message)));
    const exception = error instanceof Error ? withoutSecrets(error) : new Error(message);
    trackException(exception, { code: record.code, message });
  } catch (failure) {
    console.error(failure);
  }
}

/** Logs uncaught errors and unhandled rejections of the page until the returned function is called. */
export function reportUncaughtErrors(addLog: AppLogger['addLog']): () => void {
  // Only the latest place is remembered: errors at places A, A, B, A give three records. The
  // message is not compared.
  let last: Place | undefined;

  function onError({ filename: source, lineno, colno, message, error }: ErrorEvent): void {
    // An error that repeats with every frame or chunk is logged once.
    if (last && last.source === source && last.lineno === lineno && last.colno === colno) return;
    last = { source, lineno, colno };
    // Code can throw any value; for one that is not an `Error`, both fields stay undefined.
    const { cause, stack } = error instanceof Error ? error : {};
    const code = LogMap.GENERIC_ERROR;
    void report(
      addLog,
      { type: 'ERROR', level: 'ERROR', code, message, cause, stack, source, lineno, colno },
      error,
    );
  }

  function onUnhandledRejection(event: PromiseRejectionEvent): void {
    const { reason } = event;
    if (isCancelled(reason)) return event.preventDefault(); // this also keeps the rejection out of the console
    // A falsy reason, as from `Promise.reject()`, gets the fixed text.
    const message: string | Error = reason || 'Error in promise';
    const code = LogMap.GENERIC_UNHANDLED_ERROR;
    void report(addLog, { type: 'ERROR', level: 'ERROR', code, message }, reason);
  }

  window.addEventListener('error', onError);
  window.addEventListener('unhandledrejection', onUnhandledRejection);
  return () => {
    window.removeEventListener('error', onError);
    window.removeEventListener('unhandledrejection', onUnhandledRejection);
  };
}
