import { useInstrumentStore } from '../../device';

type Steps = readonly (readonly [name: string, run: () => Promise<unknown>])[];

/**
 * Runs commands that report their own failures, the one after the other, whatever becomes of each.
 * Returns the names of those that failed.
 */
export async function runSteps(steps: Steps): Promise<string[]> {
  const failed: string[] = [];
  for (const [name, run] of steps) {
    // The loss of the link is told once, not with every command, and so is a measurement that somebody else begins.
    const { isInstrumentConnected, isStreaming } = useInstrumentStore();
    const isDone = isInstrumentConnected && !isStreaming && (await run().catch(() => false));
    if (!isDone) failed.push(name);
  }
  return failed;
}
