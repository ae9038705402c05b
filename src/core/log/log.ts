import { isCancelled } from '../../basics';
import type { AppLogger, Failure, InsightProperties, LogOptions } from './types';

/** The logger of the application. Undefined until the first start-up step has run. */
export let logger: AppLogger | undefined;

/** The log id of this installation, or "-1" without a log store. */
export let appUUID = '-1';

export function publishLogger(created: AppLogger): void {
  logger = created;
  appUUID = created.logUUID;
}

/** Writes an entry to the application's log. Never fails. */
export async function genericLog(
  message: string,
  options?: LogOptions,
  properties?: InsightProperties,
): Promise<void> {
  await logger?.genericLog(message, options, properties);
}

/** Writes an error, or a text as an error, to the application's log. Never fails. */
export async function genericError(error: unknown, options?: LogOptions): Promise<void> {
  if (logger) await logger.genericError(error, options);
  else console.error(error);
}

/** Logs a failure and notifies the user, unless the user canceled the operation. */
export async function reportFailure(
  error: unknown,
  { code, message, advice, topic }: Failure,
): Promise<void> {
  if (isCancelled(error)) return;
  const notifyOptions = {
    ...(message && { message }),
    ...(advice && { caption: advice }),
    ...(topic && { topic }),
  };
  await genericError(error, { code, notifyUser: true, notifyOptions });
}

/** Sends a usage event to telemetry, but not to the log. */
export function genericInsight(name: string, properties?: InsightProperties): void {
  logger?.genericInsight(name, properties);
}
