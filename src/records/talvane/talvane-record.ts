import { withFields } from '../define-record';
import { HeaderedRecord } from '../headered-record';
import { bit, flags, posixTime, u32, u8 } from '../layout';

/** The base class of all records of the family, including the spectrum. */
export abstract class TalvaneRecordRoot extends HeaderedRecord {}

/** The fields at the beginning of most records' data. Offsets count from the first data byte. */
export abstract class TalvaneRecord extends withFields(TalvaneRecordRoot, {
  version: u8(0, 'Data format version'),
  offsetOfData: u8(1, {
    unit: 'bytes',
    description: 'Number of bytes from start of record to start of non-common data fields',
  }),
  flags: flags(2, { isSystemClock: bit(0, 'Set if timestamp is based on instrument system time.') }),
  timeStamp: u32(4, {
    order: -1,
    unit: 's',
    description: [
      'If the "POSIX time" flag is set, Timestamp represents POSIX time, i.e. the number of seconds since January 1st, 1970.',
      'If the "POSIX time" flag is not set, Timestamp is the number of seconds elapsed since the START commmand.',
      'See documentation for SETCLOCKSTR for more information.',
    ],
  }),
  microSeconds: u32(8, {
    order: -1,
    unit: 'µs',
    description: 'Micro seconds elapsed since Timestamp',
  }),
  dateTime: posixTime(4, { level: 'basic', order: -2, description: '' }),
}) {}
