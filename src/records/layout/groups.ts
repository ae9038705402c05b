import { countedFrom, endOf, lengthOf } from './extent';
import {
  detailsOf,
  rowsOf,
  type About,
  type Column,
  type Counted,
  type Field,
  type Fields,
  type Members,
  type Needs,
  type PlaceOf,
  type Read,
} from './field';
import { MemberGroup } from './member-group';
import { codedText, type Coded } from './numbers';
import { placed } from './placed';
import { requireBytes, type RecordPlace } from './record-place';

interface GroupColumn<R = never> extends Column {
  /** Length of the group if it is longer than its rows. */
  readonly bytes?: Counted<R>;
}

type GroupField<F> = Field<Members<F>, Needs<F>>;

/**
 * A member with its own table of members, whose offsets count from the start of the group. Reading a truncated group
 * fails. The column details of the group, such as level and unit, apply to all rows that don't set their own.
 */
export function group<F extends Fields>(offset: number, fields: F, column: GroupColumn = {}): GroupField<F> {
  return groupOf(offset, fields, column, true) as GroupField<F>;
}

/** A group of bits that may be truncated: missing bits are read as 0. */
export function flags<F extends Fields>(offset: number, fields: F, column: GroupColumn = {}): GroupField<F> {
  return groupOf(offset, fields, column, false) as GroupField<F>;
}

/** A group that may be truncated: members after the end of the data are undefined. */
export function looseGroup<F extends Fields>(offset: number, fields: F, column: GroupColumn = {}) {
  const loose = rowsOf(fields).map(([name, field]) => {
    const placeOf: PlaceOf = (place, at) => (at + endOf(field, place, at) <= place.end ? at : undefined);
    return [name, placed(field, placeOf)];
  });
  return groupOf(offset, Object.fromEntries(loose), column, false) as Field<Partial<Members<F>>, Needs<F>>;
}

function groupOf(offset: number, fields: Fields, column: GroupColumn, isWhole: boolean) {
  const Group = MemberGroup.over(fields);
  const length = lengthIn(fields, column);
  const tableAt = (place: RecordPlace<never>, at: number) => {
    const start = at + offset;
    if (isWhole) requireBytes(place, start, typeof length === 'number' ? length : length(place, start));
    return start;
  };
  const field: Field<MemberGroup, never> = {
    read: (place, at) => new Group(place, tableAt(place, at)),
    end: typeof length === 'number' ? offset + length : (place, at) => offset + length(place, at + offset),
    empty: () => ({}),
    members: fields,
    tableAt,
    mayBeTruncated: !isWhole,
    column,
  };
  return field as unknown;
}

function lengthIn(fields: Fields, { bytes }: GroupColumn): number | Read<number, never> {
  if (bytes === undefined) return lengthOf(fields);
  return typeof bytes === 'number' ? bytes : (place, at) => countedFrom(bytes, place, at);
}

/** One bit of a group; bit 8 is the lowest bit of the group's second byte. */
export function bit(number: number, about?: About): Field<boolean> {
  const offset = number >> 3;
  const mask = 1 << (number & 7);
  return {
    read: (place, at) => (byteAt(place, at + offset) & mask) !== 0,
    end: offset + 1,
    column: { type: 'Bit', ...detailsOf(about) },
  };
}

/** A number of up to 32 bits that can start at any bit of the group, or the text that the number stands for. */
export function bits(first: number, count: number, about: Coded): Field<string>;
export function bits(first: number, count: number, about?: About): Field<number>;
export function bits(first: number, count: number, about?: About<Column | Coded>): Field<string | number> {
  const column = detailsOf(about);
  const offset = first >> 3;
  const end = (first + count + 7) >> 3;
  const lowest = 2 ** (first & 7);
  const mask = 2 ** count - 1;
  const numberAt: Read<number> = (place, at) => {
    let word = 0;
    for (let byte = end - 1; byte >= offset; byte--) word = word * 256 + byteAt(place, at + byte);
    return ((word / lowest) & mask) >>> 0;
  };
  return { ...('texts' in column ? codedText(numberAt, column) : { read: numberAt }), end, column };
}

function byteAt({ view, end }: RecordPlace, at: number): number {
  return at < end ? view.getUint8(at) : 0;
}
