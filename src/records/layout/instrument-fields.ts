import { detailsOf, type About, type Field } from './field';

// What several instrument families store in the same way.

/**
 * The time of eight bytes: years since 1900, month from 0, day, hour, minute, second and a count of 100 µs.
 * What is beyond its range carries over. The part below a millisecond does not fit into a date.
 */
export function calendarTime(offset: number, about?: About): Field<Date> {
  return {
    read({ _dataView: data }, at) {
      const start = at + offset;
      const [year, month, day, hour, minute, second] = [0, 1, 2, 3, 4, 5].map((index) =>
        data.getUint8(start + index),
      );
      const milliseconds = Math.floor(data.getUint16(start + 6, true) / 10);
      return new Date(Date.UTC(1900 + year, month, day, hour, minute, second, milliseconds));
    },
    end: offset + 8,
    column: { type: 'NumArray', ...detailsOf(about) },
  };
}

/** The beams behind the four data sets, one in each half byte and counted from 0; -1 is none. */
export function physicalBeams(offset: number, about?: About): Field<number[]> {
  return {
    read({ _dataView: data }, at) {
      const word = data.getUint16(at + offset, true);
      return [0, 4, 8, 12].map((shift) => ((word >> shift) & 0xf) - 1);
    },
    end: offset + 2,
    column: detailsOf(about),
  };
}
