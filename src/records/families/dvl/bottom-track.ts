/*
 * Lays out bottom track and water track records, ids 27 and 29, with one set of fields. The common
 * fields end at byte 36; from there follow eleven runs of four 32-bit floats, six by beam and five
 * by axis, each 16 bytes after the one before, up to byte 212. The status word says in bits 0 to
 * 19 which velocities, distances and figures of merit are valid, and takes its remaining members
 * from capacityAndWakeUp. The helpers supply units and descriptions.
 */
import { defineRecord } from '../../define-record';
import { HeaderedRecord } from '../../headered-record';
import { bit, series } from '../../layout';
import { capacityAndWakeUp, commonFields, numberOfBeams } from './common-fields';

/**
 * The order decides the offsets, and the text becomes the end of the member's name: velocityBeam3
 * is at 36 + 2 * 4 = 44.
 */
const beams = ['1', '2', '3', '4'] as const;
/**
 * The order counts here too: velocityZ1 is at 132 + 2 * 4 = 140.
 */
const axes = ['X', 'Y', 'Z1', 'Z2'] as const;

/**
 * Only the description mentions the invalid value; no option here marks -32.768 as missing. The
 * valid bits of the status tell which velocities can be used.
 */
const speed = (of: string) => ({
  unit: 'm/s',
  description: [`Velocity ${of}`, 'Invalid estimates set to -32.768'],
});
/**
 * The parameter completes the sentence, as in "of beam 1" or "in X". The value of an invalid
 * estimate differs from that of the velocities, so one check can't serve both.
 */
const uncertainty = (of: string) => ({
  unit: 'm/s',
  description: [
    `Estimated velocity uncertainty ${of}, reported as one standard deviation (figure of merit)`,
    'Invalid estimates set to 10.0',
  ],
});
const seconds = (description: string) => ({ unit: 's', description });

/** Velocity over the seabed, or relative to a layer of water. */
export class DF21BottomTrack extends defineRecord(
  HeaderedRecord,
  { className: 'DF21BottomTrack', validIds: [27, 29], idLabels: { 27: 'Bottom Track', 29: 'Water Track' } },
  {
    ...commonFields({
      numBeams: numberOfBeams(),
      status: {
        beam1VelocityValid: bit(0, 'Beam 1 velocity valid'),
        beam2VelocityValid: bit(1, 'Beam 2 velocity valid'),
        beam3VelocityValid: bit(2, 'Beam 3 velocity valid'),
        beam4VelocityValid: bit(3, 'Beam 4 velocity valid'),
        beam1DistanceValid: bit(4, 'Beam 1 distance valid'),
        beam2DistanceValid: bit(5, 'Beam 2 distance valid'),
        beam3DistanceValid: bit(6, 'Beam 3 distance valid'),
        beam4DistanceValid: bit(7, 'Beam 4 distance valid'),
        beam1FomValid: bit(8, 'Beam 1 figure of merit valid'),
        beam2FomValid: bit(9, 'Beam 2 figure of merit valid'),
        beam3FomValid: bit(10, 'Beam 3 figure of merit valid'),
        beam4FomValid: bit(11, 'Beam 4 figure of merit valid'),
        xVelocityValid: bit(12, 'X velocity valid'),
        yVelocityValid: bit(13, 'Y velocity valid'),
        z1VelocityValid: bit(14, 'Z1 velocity valid'),
        z2VelocityValid: bit(15, 'Z2 velocity valid'),
        xFomValid: bit(16, 'X figure of merit valid'),
        yFomValid: bit(17, 'Y figure of merit valid'),
        z1FomValid: bit(18, 'Z1 figure of merit valid'),
        z2FomValid: bit(19, 'Z2 figure of merit valid'),
        ...capacityAndWakeUp,
      },
    }),
    ...series('velocityBeam', beams, 36, (beam) => speed(`of beam ${beam}`)),
    ...series('distanceBeam', beams, 52, (beam) => ({
      unit: 'm',
      description: [
        `Distance of beam ${beam}`,
        'DF21: vertical distance',
        'DF22: distance along the beam to the start of the water track cell',
        'Invalid estimates set to 0.0',
      ],
    })),
    ...series('fomBeam', beams, 68, (beam) => uncertainty(`of beam ${beam}`)),
    ...series('dt1Beam', beams, 84, (beam) => seconds(`Timing value dt1 of beam ${beam}`)),
    ...series('dt2Beam', beams, 100, (beam) => seconds(`Timing value dt2 of beam ${beam}`)),
    ...series('timeVelBeam', beams, 116, (beam) => ({
      unit: 's',
      description: [
        `Duration of the velocity estimate of beam ${beam}`,
        'DF22: multiplied by half the speed of sound (about 750 m/s), it gives the cell size. The velocity estimate is that of the middle of the cell.',
      ],
    })),
    ...series('velocity', axes, 132, (axis) => speed(axis)),
    ...series('fom', axes, 148, (axis) => uncertainty(`in ${axis}`)),
    ...series('dt1', axes, 164, (axis) => seconds(`Timing value dt1 of ${axis}`)),
    ...series('dt2', axes, 180, (axis) => seconds(`Timing value dt2 of ${axis}`)),
    ...series('timeVel', axes, 196, (axis) => seconds(`Duration of the velocity estimate in ${axis}`)),
  },
) {}
