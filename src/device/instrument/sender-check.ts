/**
 * Number of consecutive intact records of a class that must contain the new serial number: a single damaged record can match
 * its checksums by chance.
 */
const REQUIRED_RECORDS = 3;

/** A different instrument has taken the place of the known one. */
export interface Replacement {
  readonly known: number;
  readonly found: number;
}

export interface NumberedRecord {
  readonly serialNumber: number;
  readonly checkSumOk: boolean;
}

/** The serial numbers in the records of one class. */
interface Sender {
  known?: number;
  /** A number that is not the known one, in the latest `otherCount` intact records. */
  other?: number;
  otherCount: number;
}

/**
 * Compares the serial numbers in the records of one link, and finds out when a different instrument is sending. Each
 * record class has a number of its own, because its records may contain the number of a part of the instrument.
 */
export function createSenderCheck() {
  const senders = new Map<string, Sender>();
  /** The instrument's number, until the first records of the measurement have been compared with it. */
  let expected: number | undefined;

  return {
    /** @param unverified the instrument's number, if a different instrument may have started this measurement */
    beginMeasurement(unverified: number | undefined): void {
      expected = unverified;
    },

    check(className: string, record: NumberedRecord): Replacement | undefined {
      const { serialNumber } = record;
      if (serialNumber === 0) return undefined; // not set
      let sender = senders.get(className);
      if (!sender) senders.set(className, (sender = { otherCount: 0 }));
      const known = sender.known ?? expected;
      if (serialNumber === known) {
        sender.known = known;
        sender.otherCount = 0;
        expected = undefined;
        return undefined;
      }
      if (!record.checkSumOk) return undefined;
      sender.otherCount = serialNumber === sender.other ? sender.otherCount + 1 : 1;
      sender.other = serialNumber;
      if (sender.otherCount < REQUIRED_RECORDS) return undefined;
      sender.known = serialNumber;
      sender.otherCount = 0;
      expected = undefined;
      return known === undefined ? undefined : { known, found: serialNumber };
    },
  };
}
