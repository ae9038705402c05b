import { countedFrom, lengthOf, requireBytes } from './extent';
import {
  detailsOf,
  type About,
  type Column,
  type Counted,
  type Field,
  type Fields,
  type Members,
  type Needs,
  type RecordBytes,
} from './field';
import { MemberGroup } from './member-group';
import { textsOf, type Coded } from './numbers';

interface GroupColumn extends Column {
  /** Length of the group where its rows don't reach its end. */
  readonly bytes?: number;
}

type GroupField<F> = Field<Members<F>, Needs<F> & RecordBytes>;

/**
 * A member whose own members stand in a table of their own, with offsets from the group's beginning.
 * It is there as a whole or not at all: reading it fails when the data ends before the group does.
 * What is said of the group, such as level and unit, holds for all its rows that don't say otherwise.
 */
export function group<F extends Fields>(offset: number, fields: F, column: GroupColumn = {}): GroupField<F> {
  const unchecked = flags(offset, fields, column);
  const length = lengthIn(fields, column);
  return {
    ...unchecked,
    read(record, at) {
      requireBytes(record, at + offset, countedFrom(length, record as never, at + offset));
      return unchecked.read(record, at);
    },
  };
}

/** A group of bits whose bytes may be missing: those read as clear. */
export function flags<F extends Fields>(offset: number, fields: F, column: GroupColumn = {}): GroupField<F> {
  const Group = MemberGroup.over(fields);
  const length = lengthIn(fields, column);
  return {
    read: (record, at) => new Group(record, at + offset) as unknown as Members<F>,
    end:
      typeof length === 'number'
        ? offset + length
        : (record, at) => offset + length(record as never, at + offset),
    members: fields,
    column,
  };
}

function lengthIn(fields: Fields, { bytes }: GroupColumn): Counted<never> {
  return bytes ?? lengthOf(fields);
}

/** One bit of a group; bit 8 is the lowest bit of the group's second byte. */
export function bit(number: number, about?: About): Field<boolean> {
  const offset = number >> 3;
  const mask = 1 << (number & 7);
  return {
    read: (record, at) => (byteAt(record, at + offset) & mask) !== 0,
    end: offset + 1,
    column: { type: 'Bit', ...detailsOf(about) },
  };
}

/** A number of up to 16 bits of a group, or the text that it stands for. */
export function bits(first: number, count: number, about: Coded): Field<string>;
export function bits(first: number, count: number, about?: About): Field<number>;
export function bits(first: number, count: number, about?: About<Column | Coded>): Field<string | number> {
  const column = detailsOf(about);
  const offset = first >> 3;
  const mask = (1 << count) - 1;
  const numberAt = (record: RecordBytes, at: number) => {
    const low = byteAt(record, at + offset);
    const word = low | (byteAt(record, at + offset + 1) << 8) | (byteAt(record, at + offset + 2) << 16);
    return (word >> (first & 7)) & mask;
  };
  const textOf = 'texts' in column ? textsOf(column) : undefined;
  return {
    read: textOf ? (record, at) => textOf(numberAt(record, at)) : numberAt,
    end: (first + count + 7) >> 3,
    column,
  };
}

function byteAt({ _dataView: data }: RecordBytes, at: number): number {
  return at < data.byteLength ? data.getUint8(at) : 0;
}
