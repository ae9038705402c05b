import { useInstrumentStore } from '../../device';

type Steps = readonly (readonly [name: string, run: () => Promise<unknown>])[];

/**
 * Runs commands one after the other, even if some of them fail. Each command reports its own failure.
 * Returns the names of the failed commands.
 */
export async function runSteps(steps: Steps): Promise<string[]> {
  const failed: string[] = [];
  for (const [name, run] of steps) {
    // After a lost connection or the start of a measurement, every further command would report the same failure.
    const { isInstrumentConnected, isStreaming } = useInstrumentStore();
    const isDone = isInstrumentConnected && !isStreaming && (await run().catch(() => false));
    if (!isDone) failed.push(name);
  }
  return failed;
}
