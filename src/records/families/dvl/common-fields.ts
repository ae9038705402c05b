/*
 * Supplies the first 36 bytes of the family's records that carry a time, so that a record class
 * lists just its own fields from byte 36 on. A class passes in what differs: the field for the
 * number of beams, the members of its status word and an export level.
 */
import { bit, bits, cached, f32, group, u16, u32, u8, type Field } from '../../layout';
import { firstWakeUpStates } from '../../wake-up';
import { dataErrors } from '../shared/data-errors';
import { dateAndTime } from '../shared/date-and-time';

/** The last bits of the family's status words. */
export const capacityAndWakeUp = {
  less3Capacity: bit(20, 'Less than 3 % processing capacity left'),
  less6Capacity: bit(21, 'Less than 6 % processing capacity left'),
  less12Capacity: bit(22, 'Less than 12 % processing capacity left'),
  previousWakeupState: bits(28, 4, {
    texts: firstWakeUpStates,
    description: [
      'Previous wakeup state',
      '0010 = break',
      '0011 = RTC alarm',
      '0000 = bad power',
      '0001 = power applied',
    ],
  }),
};

interface Differences<Status> {
  /**
   * Made by numberOfBeams, which reads the two bytes between the time and the error word.
   */
  readonly numBeams: Field<number>;
  /**
   * Holds at least the members of capacityAndWakeUp, as commonFields demands; DF21BottomTrack adds
   * its valid bits to them.
   */
  readonly status: Status;
  /** Export level of the temperature and the pressure. */
  readonly level?: 'basic';
}

/** The first fields of the family's records with a time. */
export const commonFields = <Status extends typeof capacityAndWakeUp>({
  numBeams,
  status,
  level,
}: Differences<Status>) => ({
  version: u8(0, 'Version number of the Data Record Definition.'),
  offsetOfData: u8(1, {
    level: 'hide',
    unit: 'bytes',
    description: 'Number of bytes from start of record to start of non-common data fields.',
  }),
  serialNumber: u32(2, 'Instrument serial number from factory.'),
  ...dateAndTime(6),
  numBeams,
  error: cached(group(16, dataErrors, { bytes: 4 })),
  status: cached(group(20, status)),
  soundSpeed: f32(24, { unit: 'm/s', description: 'Speed of sound' }),
  temperature: f32(28, { level, unit: '°C', description: 'Temperature' }),
  pressure: f32(32, { level, unit: 'bar', description: 'Pressure' }),
});

/**
 * The offset is fixed, but name and level vary: DF30AltimeterData passes both, DF21BottomTrack
 * neither.
 */
export const numberOfBeams = (name?: string, level?: 'basic') =>
  u16(14, { name, level, description: 'Number of beams' });
