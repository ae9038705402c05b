import { isCancelled } from '../../basics';
import type { AppLogger, Failure, InsightProperties, LogOptions } from './types';

/** The application's one logger; absent until the first start-up step has run. */
export let logger: AppLogger | undefined;

/** The installation's log id; "-1" without a log store. */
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

/** Logs a failure and tells the user, both once. Nothing is said of what the user cancelled. */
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

/** Sends a usage event to telemetry; nothing is logged. */
export function genericInsight(name: string, properties?: InsightProperties): void {
  logger?.genericInsight(name, properties);
}
