import { StringData } from './string-data';
import type { RecordCutter } from './record-cutter';

/** The beginning of the instrument's configuration. Some instruments write one more byte before it. */
const beginning = /^\W?(?:GETCLOCKSTR|ID|READCLOCKSTR|READID),/;

/**
 * Finds the configuration among a file's text records, which also contain tags and sentences. A configuration begins as
 * `parseConfigText` requires. An edited one might not, so if there is no other, a text in the file's first record
 * counts.
 */
export class ConfigurationSearch {
  #isAtStart = true;
  #bestRank = 0;

  /**
   * @param wanted which of several configurations to find: the first one, which may be damaged only if all are, or
   * simply the last one
   */
  constructor(private readonly wanted: 'first' | 'last') {}

  /**
   * To be called for each record of the file, in order. Returns true if the record is a configuration that replaces the
   * ones found before.
   */
  finds(record: RecordCutter): boolean {
    const rank = this.#rankOf(record);
    this.#isAtStart = false;
    if (rank <= (this.wanted === 'first' ? this.#bestRank : 0)) return false;
    this.#bestRank = rank;
    return true;
  }

  /** 3 for an intact configuration, 2 for a damaged one, 1 for another text at the start of the file, otherwise 0. */
  #rankOf({ bytes, start, end, isWhole, isIntact }: RecordCutter): number {
    if (!isWhole || !StringData.validIds.includes(bytes[start + 2])) return 0;
    if (beginning.test(new StringData(bytes.subarray(start, end)).string)) return isIntact ? 3 : 2;
    return this.#isAtStart ? 1 : 0;
  }
}
