import { detailsOf, type About, type Field, type Read } from './field';
import { requireBytes } from './record-place';

// Fields that several instrument families store in the same way.

/**
 * A time of eight bytes: years since 1900, month from 0, day, hour, minute, second, and a two-byte count of 100 µs.
 * Values outside their range roll over, and fractions of a millisecond are dropped.
 */
export function calendarTime(offset: number, about?: About): Field<Date> {
  const milliseconds: Read<number> = (place, at) => {
    const start = at + offset;
    requireBytes(place, start, 8);
    const { view } = place;
    return Date.UTC(
      1900 + view.getUint8(start),
      view.getUint8(start + 1),
      view.getUint8(start + 2),
      view.getUint8(start + 3),
      view.getUint8(start + 4),
      view.getUint8(start + 5),
      Math.floor(view.getUint16(start + 6, true) / 10),
    );
  };
  return dateOf(milliseconds, offset + 8, about);
}

function dateOf(milliseconds: Read<number>, end: number, about?: About): Field<Date> {
  return {
    read: (place, at) => new Date(milliseconds(place, at)),
    readColumn: milliseconds,
    isDate: true,
    end,
    column: { type: 'NumArray', ...detailsOf(about) },
  };
}

/** A time of two 32-bit numbers: seconds since 1970, and microseconds. Fractions of a millisecond are dropped. */
export function posixTime(offset: number, about?: About): Field<Date> {
  const milliseconds: Read<number> = (place, at) => {
    const start = at + offset;
    requireBytes(place, start, 8);
    const { view } = place;
    return Math.trunc(view.getUint32(start, true) * 1000 + view.getUint32(start + 4, true) / 1000);
  };
  return dateOf(milliseconds, offset + 8, about);
}

/** The index of the physical beam of each of the four data sets; -1 if there is none. Stored in 4 bits each, as index + 1. */
export function physicalBeams(offset: number, about?: About): Field<number[]> {
  return {
    read(place, at) {
      requireBytes(place, at + offset, 2);
      const word = place.view.getUint16(at + offset, true);
      return [0, 4, 8, 12].map((shift) => ((word >> shift) & 0xf) - 1);
    },
    empty: () => [],
    end: offset + 2,
    column: detailsOf(about),
  };
}
