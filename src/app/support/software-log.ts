import { errorCauseText, logger, type LogRecord } from '../../core';

/** An error has no JSON form of its own. */
const asText = (value: unknown) => (value instanceof Error ? value.message : value);

function toJson({ message, cause, ...record }: LogRecord): string {
  const causeText = message instanceof Error && cause === undefined ? errorCauseText(message) : asText(cause);
  return JSON.stringify({ ...record, message: asText(message), cause: causeText });
}

/** The application's own log, the oldest record first. Its text never stands in the memory as a whole. */
export async function collectSoftwareLog(onProgress: (fraction: number) => void): Promise<Blob> {
  const parts: Blob[] = [];
  const total = (await logger?.getSize?.()) ?? 0;
  let count = 0;
  for await (const records of logger?.readInOrder?.() ?? []) {
    parts.push(new Blob([count > 0 ? ',' : '', records.map(toJson).join()]));
    count += records.length;
    onProgress(Math.min(1, count / total));
  }
  return new Blob(['[', ...parts, ']']);
}
