/*
 * Builds a logger from closures that share one optional store and one set of listeners. A text or
 * an error is masked or cleaned, copied to the console if wanted, shown to the listeners, stored
 * through `addLog` and then sent to telemetry, in that order. The handlers for uncaught errors
 * call `addLog` too, so their records take the same way into the store. Without a database the
 * same path runs and just the storing step is skipped.
 */
import { errorCauseText } from './error-cause-text';
import { maskSecrets } from '../secrets/mask-secrets';
import { trackEvent, trackException } from '../telemetry/telemetry';
import { cleanCopy, withoutSecrets } from './clean-copy';
import { completeRecord } from './complete-record';
import { LogMap } from './log-map';
import { createLogStore } from './log-store';
import type {
  AppLogger,
  InsightProperties,
  LogLevel,
  LogOptions,
  LogStore,
  NotifyListener,
  NotifyMessage,
  PartialLogRecord,
} from './types';
import { reportUncaughtErrors } from './uncaught-errors';

const DATABASE_NAME = 'korvel-talvane-db';

function copyToConsole(level: LogLevel, content: unknown): void {
  if (level === 'DEBUG') console.debug(content);
  else if (level === 'ERROR') console.error(content);
  else console.log(content);
}

/** The type also determines the icon: a warning must not look like a success in another color. */
function notifyType(level: LogLevel, color: string | undefined): string {
  if (color === 'warning') return color;
  if (level === 'DEBUG') return 'info';
  return level === 'ERROR' ? 'negative' : 'positive';
}

/**
 * A value that is neither a string nor an `Error`, such as 42, becomes "Unknown error". In
 * `genericError` its content can then reach only the record's `cause`, which is made from the
 * original value.
 */
function toError(error: unknown): Error {
  if (typeof error === 'string') return new Error(maskSecrets(error));
  return error instanceof Error ? withoutSecrets(error) : new Error('Unknown error');
}

const copyProperties = (properties: InsightProperties) => cleanCopy(properties) as InsightProperties;

async function openStore(): Promise<LogStore | undefined> {
  try {
    return await createLogStore({ dbName: DATABASE_NAME });
  } catch (error) {
    console.warn('The log database cannot be opened, so log entries are not saved.', error);
    return undefined;
  }
}

/** Opens the log database and starts logging the uncaught errors of the page. Never fails. */
export async function createLogger(): Promise<AppLogger> {
  const store = await openStore();
  const listeners = new Set<NotifyListener>();

  async function notify(level: LogLevel, text: string, { notifyUser, notifyOptions }: LogOptions) {
    if (!notifyUser) return;
    const type = notifyType(level, notifyOptions?.color);
    const payload: NotifyMessage = { type, message: text, ...notifyOptions };
    // The spread may have replaced the text by `notifyOptions.message`, which is not masked yet,
    // so masking has to come after it.
    payload.message = maskSecrets(payload.message);
    // The async wrapper turns a synchronous throw into a rejection, so a failing listener neither
    // stops the others nor rejects `notify`.
    const results = await Promise.allSettled([...listeners].map(async (listener) => listener(payload)));
    for (const result of results) if (result.status === 'rejected') console.error(result.reason);
  }

  async function addLog(partial: PartialLogRecord): Promise<void> {
    const record = completeRecord(partial);
    try {
      await store?.addLog(record);
    } catch (error) {
      console.warn('Add log failed. Error:', error);
    }
    // This is reached even if storing failed. `copyInsight` has no effect here: it controls the
    // item that the generic methods send themselves.
    if (record.level !== 'ERROR') return;
    const { message } = toError(record.message);
    trackException(new Error(message), { code: LogMap.GENERIC_ERROR, message });
  }

  async function genericLog(
    text: string,
    options: LogOptions = {},
    properties: InsightProperties = {},
  ): Promise<void> {
    const { level = 'INFO', code = LogMap.GENERIC_LOG } = options;
    const message = maskSecrets(text);
    if (options.copyConsole) copyToConsole(level, message);
    // Waits for the promises of all listeners, so a slow listener delays storing the record.
    await notify(level, message, options);
    try {
      await addLog({ code, message, type: 'LOG', level });
      if (options.copyInsight !== false) {
        // The properties come last, so a `code` or `level` among them takes precedence over the
        // one from the options.
        trackEvent(message, { code, level, ...copyProperties(properties) });
      }
    } catch (failure) {
      console.error(failure);
    }
  }

  async function genericError(cause: unknown, options: LogOptions = {}): Promise<void> {
    const { level = 'ERROR', code = LogMap.GENERIC_ERROR } = options;
    const error = toError(cause);
    if (options.copyConsole !== false) copyToConsole(level, error);
    await notify(level, error.message, options);
    try {
      // The log contains the text that was shown to the user.
      const message = maskSecrets(options.notifyOptions?.message ?? error.message);
      const stack = error.stack ?? '';
      await addLog({ type: 'ERROR', level, code, message, cause: errorCauseText(cause), stack });
      if (options.copyInsight !== false) trackException(error, { code, message });
    } catch (failure) {
      console.error(failure);
    }
  }

  function genericInsight(name: string, properties: InsightProperties = {}): void {
    try {
      trackEvent(name, copyProperties(properties));
    } catch (failure) {
      console.error(failure);
    }
  }

  // The handlers for uncaught errors are registered while this object is built; calling `dispose`
  // later removes them. Without a store, the spread adds nothing and `logUUID` is "-1".
  return {
    logUUID: store?.logUUID ?? '-1',
    genericLog,
    genericError,
    genericInsight,
    addLog,
    // The set keeps a listener once even if it is added twice, so one removal is enough.
    addEventListener: (_event, listener) => void listeners.add(listener),
    removeEventListener: (_event, listener) => void listeners.delete(listener),
    dispose: reportUncaughtErrors(addLog),
    ...(store && {
      getAllLogs: store.getAllLogs,
      exportLogs: store.exportLogs,
      clearAllLogs: store.clearAllLogs,
      getFrom: store.getFrom,
      getSize: store.getSize,
    }),
  };
}
