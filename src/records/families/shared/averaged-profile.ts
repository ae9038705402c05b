/*
 * Holds bit positions and texts that record layouts build into their own definitions, so a change
 * here reaches each record that uses them. Positions count from the low bit of the word the record
 * picks: a second byte of 0x43 gives 3 slanted beams of 4 in all.
 */
import { bit, bits } from '../../layout';

// Fields that are the same in both formats of averaged profiles.

export const instrumentConfig = {
  pressureSensor: bit(0, 'Has pressure sensor'),
  temperatureSensor: bit(1, 'Has temperature sensor'),
  compass: bit(2, 'Has compass'),
  tiltSensor: bit(3, 'Has tilt sensor'),
  rechargeBattery: bit(4, 'Need to recharge battery'),
  nSlantedBeams: bits(8, 4, 'Number of slanted beams'),
  nTotBeams: bits(12, 4, 'Total number of beams'),
};

/**
 * Bits 0 to 4 are taken here; `CurrentProfileDataV7` spreads these and adds its own flags from bit
 * 5 up.
 */
export const includedBlocks = {
  velocityIncluded: bit(0, 'Velocity data is included'),
  amplitudeIncluded: bit(1, 'Amplitude data is included'),
  correlationIncluded: bit(2, 'Correlation data is included'),
  percentageGoodIncluded: bit(3, 'Percent good data included'),
  qualityIncluded: bit(4, 'Quality data included'),
};

/**
 * The stored code is the index into `texts`, so their order matters: 2 reads as "Auto3D".
 */
export const autoOrientation = bits(20, 3, {
  texts: ['Fixed', 'Auto', 'Auto3D', 'AHRS3D'],
  description: [
    'Bit 20-22: autoOrientation',
    '0: "Fixed" Fixed orientation',
    '1: "Auto" Auto Up Down',
    '2: "Auto3D"',
    '3: "AHRS3D" AHRS3D',
  ],
});

/**
 * Replaces the default description in `retrievalErrors`; the flag itself stays at bit 4.
 */
export const measurementNotFinished = [
  'Measurement not finished',
  'The Measurement and data storage/transmit didn’t finish before next measurement started.',
];

/** The quality checks that a cell of an averaged profile failed. */
export const cellQuality = {
  fish: bit(1),
  correlation: bit(2),
  pressure: bit(3),
  sidelobe: bit(5),
  percentageGood: bit(6),
  binMapping: bit(8),
  tilt: bit(9),
};
