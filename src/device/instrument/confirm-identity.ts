const MAX_QUESTIONS = 4;

/** The answer to ID: `true` if it contained no values, undefined if there was no answer. */
type Answer = { readonly serialNumber?: number } | true | undefined;

/**
 * Asks who the instrument is, until an answer contains the expected serial number, or two answers contain the same
 * other number: an answer has no checksum. Returns undefined if no number is confirmed.
 */
export async function confirmIdentity<Reply extends Answer>(
  expected: number | undefined,
  ask: () => Promise<Reply>,
): Promise<Reply | undefined> {
  const answered = new Set<number>();
  for (let questions = 1; questions <= MAX_QUESTIONS; questions++) {
    const reply = await ask();
    const serialNumber = typeof reply === 'object' ? reply.serialNumber : undefined;
    if (serialNumber === undefined) {
      if (answered.size === 0) return reply;
      continue; // the question about the other number is still open
    }
    if (serialNumber === expected || answered.has(serialNumber)) return reply;
    answered.add(serialNumber);
  }
  return undefined;
}
