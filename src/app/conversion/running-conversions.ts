import { shallowReactive } from 'vue';

interface Conversion {
  cancel(): void;
  /** Never fails. */
  ended: Promise<unknown>;
}

/** The running conversions. If the page closed now, their files would be incomplete. */
const running = shallowReactive(new Set<Conversion>());

export const isConverting = (): boolean => running.size > 0;

export async function trackConversion<Result>(cancel: () => void, work: Promise<Result>): Promise<Result> {
  const conversion = { cancel, ended: work.catch(() => {}) };
  running.add(conversion);
  try {
    return await work;
  } finally {
    running.delete(conversion);
  }
}

/** Cancels all conversions. Resolves when they have removed their incomplete files. */
export async function endConversions(): Promise<void> {
  const conversions = [...running];
  for (const { cancel } of conversions) cancel();
  await Promise.all(conversions.map(({ ended }) => ended));
}
