export type Steps = readonly (readonly [name: string, run: () => Promise<unknown>])[];

/**
 * Runs commands that report their own failures, the one after the other, whatever becomes of each.
 * Returns the names of those that failed.
 */
export async function runSteps(steps: Steps): Promise<string[]> {
  const failed: string[] = [];
  for (const [name, run] of steps) {
    const result = await run().catch(() => undefined); // without an instrument: its loss has been told
    if (!result) failed.push(name);
  }
  return failed;
}
