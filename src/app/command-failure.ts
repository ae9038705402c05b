import { genericError, LogMap, type LogCode } from '../core';
import { useInstrumentStore } from '../device';

/** Reports a failed command, with the instrument's own reason if it refused. A lost connection is reported elsewhere. */
export async function reportCommandFailure(
  error: unknown,
  message: string,
  code: LogCode = LogMap.COMMAND_ERROR,
): Promise<void> {
  const { isInstrumentConnected, instrument } = useInstrumentStore();
  if (isInstrumentConnected && instrument) {
    await instrument.explainAndReport(error, (advice) => ({ message, advice }), { code });
  } else await genericError(error, { code });
}
