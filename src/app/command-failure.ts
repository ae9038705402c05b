import { genericError, LogMap, type LogCode } from '../core';
import { useInstrumentStore } from '../device';

/** Gives the instrument's own words where it refused a command. A lost link is told by itself. */
export async function reportCommandFailure(
  error: unknown,
  message: string,
  code: LogCode = LogMap.COMMAND_ERROR,
): Promise<void> {
  const { isInstrumentConnected, instrument } = useInstrumentStore();
  if (isInstrumentConnected && instrument) {
    await instrument.tellFailure(error, (advice) => ({ message, advice }), { code });
  } else await genericError(error, { code });
}
