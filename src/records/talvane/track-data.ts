/*
 * Defines the records for velocity over the seabed and relative to the water, which share one
 * table of members. Each class calls trackTable with its own text for the beam times, and
 * everything else, including the offsets, is the same, so a change to the table affects both. The
 * offsets count from the first data byte and don't depend on offsetOfData. Invalid estimates are
 * stored as ordinary numbers, such as -32.768 for a velocity or 10.0 for a figure of merit, so
 * readers need the bits of the status to tell them from measurements.
 */
import { defineRecord } from '../define-record';
import { bit, cached, f32, flags, series, u32 } from '../layout';
import { TalvaneRecord } from './talvane-record';
import { waterFields } from './water';

/**
 * Endings of the member names, in the order in which the values are stored. Each value takes 4
 * bytes, so velocityBeam1 is at 36, velocityBeam2 at 40 and velocityBeam3 at 44, and the next
 * series starts at 48. The literal types let the compiler know the resulting names.
 */
const beams = ['1', '2', '3'] as const;
/**
 * The order matters here too: velocityX is at 96, velocityY at 100 and velocityZ at 104. Another
 * order would assign the values to the wrong axes without an error.
 */
const directions = ['X', 'Y', 'Z'] as const;

/** The table of bottom track and water track. They differ only in the description of the beams' times. */
const trackTable = (beamTime: string) => ({
  status: cached(
    flags(12, {
      beam1VelocityValid: bit(0, 'Beam 1 velocity valid'),
      beam2VelocityValid: bit(1, 'Beam 2 velocity valid'),
      beam3VelocityValid: bit(2, 'Beam 3 velocity valid'),
      beam1DistanceValid: bit(3, 'Beam 1 distance valid'),
      beam2DistanceValid: bit(4, 'Beam 2 distance valid'),
      beam3DistanceValid: bit(5, 'Beam 3 distance valid'),
      beam1FomValid: bit(6, 'Beam 1 figure of merit (FOM) valid'),
      beam2FomValid: bit(7, 'Beam 2 figure of merit (FOM) valid'),
      beam3FomValid: bit(8, 'Beam 3 figure of merit (FOM) valid'),
      xVelocityValid: bit(9, 'X velocity valid'),
      yVelocityValid: bit(10, 'Y velocity valid'),
      zVelocityValid: bit(11, 'Z velocity valid'),
      xFomValid: bit(12, 'X figure of merit (FOM) valid'),
      yFomValid: bit(13, 'Y figure of merit (FOM) valid'),
      zFomValid: bit(14, 'Z figure of merit (FOM) valid'),
      pressureValid: bit(16, 'Pressure valid'),
      temperatureValid: bit(17, 'Temperature valid'),
    }),
  ),
  serialNumber: u32(16, 'Instrument serial number from factory.'),
  error: cached(flags(20, {})),
  ...waterFields({ temperature: 'basic', pressure: 'basic' }),
  ...series('velocityBeam', beams, 36, (beam) => ({
    level: 'basic',
    unit: 'm/s',
    description: [`Velocity beam ${beam}`, 'invalid estimates set to -32.768'],
  })),
  ...series('distanceBeam', beams, 48, (beam) => ({
    level: 'basic',
    unit: 'm',
    description: [`Vertical distance to bottom along beam ${beam}`, 'invalid estimates set to 0.0'],
  })),
  ...series('fomBeam', beams, 60, (beam) => ({
    unit: 'm/s',
    description: [
      `Estimated velocity uncertainty reported as one standard deviation (Figure of merit - FOM) for beam ${beam}${beam === '1' ? '.' : ''}`,
      'invalid estimates set to 10.0',
    ],
  })),
  ...series('dtBeam', beams, 72, () => ({ unit: 's', description: beamTime })),
  ...series('timeVelBeam', beams, 84, (beam) => ({
    unit: 's',
    description: `Processed pulse length for velocity estimate for beam ${beam}.`,
  })),
  ...series('velocity', directions, 96, (direction) => ({
    level: 'basic',
    unit: 'm/s',
    description: [`Velocity ${direction}`, 'Invalid estimates set to -32.768'],
  })),
  ...series('fom', directions, 108, (direction) => ({
    unit: 'm/s',
    description: [
      `Estimated velocity uncertainty reported as one standard deviation (Figure of merit - FOM) in ${direction} dimension.`,
      'Invalid estimates set to 10.0',
    ],
  })),
  dtXYZ: f32(120, { unit: 's', description: "Time from trigger to the center of Beam 1's bottom echo." }),
});

/** Velocity over the seabed. */
export class BottomTrackData extends defineRecord(
  TalvaneRecord,
  { className: 'BottomTrackData', validIds: [180], idLabels: { 180: 'Bottom Track' } },
  trackTable(
    'Time from the center of the bottom echo, which estimates the bottom track velocity, to the time indicated by timestamp',
  ),
) {}

/** Velocity relative to a layer of water. */
export class WaterTrackData extends defineRecord(
  TalvaneRecord,
  { className: 'WaterTrackData', validIds: [190], idLabels: { 190: 'Water Track' } },
  trackTable(
    'Time from the center of the echo of the cell, which estimates the water track velocity, to the time indicated by timestamp',
  ),
) {}
