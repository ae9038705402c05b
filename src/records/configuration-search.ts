import { StringData } from './string-data';
import type { RecordCutter } from './record-cutter';

/** What the instrument writes, behind a byte that some put before it. */
const beginning = /^\W?(?:GETCLOCKSTR|ID|READCLOCKSTR|READID),/;

/**
 * Tells a file's configuration from the tags and sentences that are text records too. It begins as `parseConfigText`
 * wants it. An edited one may not: without any other, a text that is the very first record counts.
 */
export class ConfigurationSearch {
  #isAtStart = true;
  #bestRank = 0;

  /** @param wanted of several: the first, and a damaged one only where none is sound; or just the last */
  constructor(private readonly wanted: 'first' | 'last') {}

  /** Looks at each record of the file, in their order. True for one that takes the place of any found before. */
  finds(record: RecordCutter): boolean {
    const rank = this.#rankOf(record);
    this.#isAtStart = false;
    if (rank <= (this.wanted === 'first' ? this.#bestRank : 0)) return false;
    this.#bestRank = rank;
    return true;
  }

  #rankOf({ bytes, start, end, isWhole, isIntact }: RecordCutter): number {
    if (!isWhole || !StringData.validIds.includes(bytes[start + 2])) return 0;
    if (beginning.test(new StringData(bytes.subarray(start, end)).string)) return isIntact ? 3 : 2;
    return this.#isAtStart ? 1 : 0;
  }
}
