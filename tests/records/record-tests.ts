import { describe, expect, it } from 'vitest';
import { buildRecordClassLookup } from '../../src/records/files';
import type { HeaderedRecord, RecordClass, RecordObject } from '../../src/records';
import { joinBytes } from '../instrument/bytes';
import { frameRecord } from '../instrument/records';
import { wrongColumns } from './column-check';
import { wronglyConverted } from './conversion-check';

interface Block {
  /** The flag that shows whether the block is present. Bit 8 is the lowest bit of the flag word's second byte. */
  readonly bit: number;
  readonly data: Uint8Array;
  /** The members that are read from the block. */
  readonly values: Readonly<Record<string, unknown>>;
}

interface RecordCase {
  readonly id: number;
  readonly label: string;
  /** The fixed part, in which no flag is set. The blocks follow after it. */
  readonly data: Uint8Array;
  readonly values: object;
  readonly columns: number;
  readonly blocks?: readonly Block[];
  readonly flagsAt?: number;
}

const lookup = buildRecordClassLookup();

/**
 * Checks that records of this kind are read correctly from data files: with all blocks, without blocks, with only one,
 * and with all but one; complete, and truncated at every length.
 */
export function testRecord(
  recordClass: RecordClass<RecordObject & Pick<HeaderedRecord, 'toStorageSchema'>>,
  recordCase: RecordCase,
): void {
  const { id, label, data, values, columns, blocks = [], flagsAt = 0 } = recordCase;

  const dataWith = (present: readonly Block[]) => {
    const fixed = data.slice();
    for (const { bit } of present) fixed[flagsAt + (bit >> 3)] |= 1 << (bit & 7);
    return joinBytes([fixed, ...present.map((block) => block.data)]);
  };
  const valuesWith = (present: readonly Block[]) =>
    Object.assign(
      {},
      values,
      ...blocks.map((block) => (present.includes(block) ? block.values : absent(block))),
    );

  const selections = new Set([
    blocks,
    [],
    ...blocks.map((block) => [block]),
    ...blocks.map((block) => blocks.filter((other) => other !== block)),
  ]);

  describe(`${recordClass.className} (${label})`, () => {
    it('reads what is stored', () => {
      for (const present of selections) {
        const bytes = dataWith(present);
        const record = new recordClass(frameRecord(id, bytes));
        expect(record.label).toBe(label);
        expect(structuredClone(record.toObject())).toMatchObject({ isValid: true, ...valuesWith(present) });
      }
    });

    it('describes the members that the record has for storage', () => {
      for (const present of selections) {
        const schema = new recordClass(frameRecord(id, dataWith(present))).toStorageSchema();
        for (const block of blocks) {
          for (const name in block.values)
            expect([name, name in schema]).toEqual([name, present.includes(block)]);
        }
      }
    });

    it('is the class for such records of a file', () => {
      expect(lookup(id, data[0], data.length)).toBe(recordClass);
    });

    it('reads the same values from the columns of a truncated record', () => {
      for (const present of [blocks, []])
        expect(wrongColumns(recordClass, id, dataWith(present))).toEqual([]);
    });

    it('is converted with the values that the members have', async () => {
      expect(await wronglyConverted(recordClass, frameRecord(id, dataWith(blocks)))).toEqual([]);
    });

    it('has its columns', () => {
      expect(Object.keys(recordClass.exportConfig)).toHaveLength(columns);
    });
  });
}

function absent({ values }: Block): object {
  return Object.fromEntries(
    Object.entries(values).map(([name, value]) => [name, Array.isArray(value) ? [] : {}]),
  );
}
