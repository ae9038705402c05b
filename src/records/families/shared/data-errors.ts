/*
 * Names the flags of an error word in two sets that share no bit, so that a record can spread both
 * into one object. Records content with the default wording can take `dataErrors`; one with its
 * own text calls `retrievalErrors` and adds `tagErrors`.
 */
import { bit } from '../../layout';

/** The second byte of an error word. */
export const tagErrors = {
  tagErrorBeam1InPhase: bit(8, 'Tag error beam 1 (In-phase)'),
  tagErrorBeam1QuadraturePhase: bit(9, 'Tag error beam 1 (Quadrature-phase)'),
  tagErrorBeam2InPhase: bit(10, 'Tag error beam 2 (In-phase)'),
  tagErrorBeam2QuadraturePhase: bit(11, 'Tag error beam 2 (Quadrature-phase)'),
  tagErrorBeam3InPhase: bit(12, 'Tag error beam 3 (In-phase)'),
  tagErrorBeam3QuadraturePhase: bit(13, 'Tag error beam 3 (Quadrature-phase)'),
  tagErrorBeam4InPhase: bit(14, 'Tag error beam 4 (In-phase)'),
  tagErrorBeam4QuadraturePhase: bit(15, 'Tag Error Beam 4 (Quadrature-phase)'),
};

/**
 * Used when a caller passes no text; passing one changes the description, not the flag's name or
 * bit.
 */
const notFinished =
  "The Measurement and data storage/transmit didn't finish before next measurement started.";

/** The first byte of an error word. The description of one flag differs between the records. */
export const retrievalErrors = (measurementNotFinished: string | readonly string[] = notFinished) => ({
  dataRetrievalFIFOError: bit(0, 'Data retrieval FIFO error'),
  dataRetrievalOverflow: bit(1, 'Data retrieval overflow'),
  dataRetrievalUnderrun: bit(2, 'Data retrieval Underrun'),
  dataRetrievalSamplesMissing: bit(3, 'Data retrieval samples missing'),
  measurementNotFinished: bit(4, measurementNotFinished),
  sensorReadFailure: bit(5, 'Sensor read failure'),
});

/**
 * Bits 6 and 7 have no name. A word of 0x0120 sets `sensorReadFailure` (bit 5) and
 * `tagErrorBeam1InPhase` (bit 8).
 */
export const dataErrors = { ...retrievalErrors(), ...tagErrors };
