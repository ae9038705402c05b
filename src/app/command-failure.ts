import { genericError, isRefused, isTimeout, LogMap, reportFailure, type LogCode } from '../core';
import { useInstrumentStore } from '../device';

async function reasonOf(error: unknown): Promise<string | undefined> {
  if (isTimeout(error)) return 'The instrument does not answer';
  if (!isRefused(error)) return error instanceof Error ? error.message : undefined;
  return useInstrumentStore()
    .instrument?.getError()
    .catch(() => undefined);
}

/** Gives the instrument's own words where it refused a command. A lost link is told by itself. */
export async function reportCommandFailure(
  error: unknown,
  message: string,
  code: LogCode = LogMap.COMMAND_ERROR,
): Promise<void> {
  const isLinkLost = !useInstrumentStore().isInstrumentConnected;
  if (isLinkLost) await genericError(error, { code });
  else await reportFailure(error, { code, message, advice: await reasonOf(error) });
}
