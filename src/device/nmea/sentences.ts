// The parsed sentences of a GNSS receiver. Numbers that could not be read are NaN.

interface NmeaSentence {
  talkerId: string;
  asString: string;
  checkSum: string;
}

export interface GgaSentence extends NmeaSentence {
  sentenceType: 'GGA';
  time: string;
  /** Degrees without a sign; the hemisphere is a separate member. */
  latitude: number;
  latitudeDirection: string;
  longitude: number;
  longitudeDirection: string;
  /** A key of `GgaFixQuality`, if the receiver follows the standard. */
  quality: number;
  numberOfSatellites: number;
  horizontalDilutionOfPrecision: number;
  altitudeInMeter: number;
  geoidalSeparationInMeter: number;
  dgpsCorrectionAge?: number;
  dgpsStationId?: number;
}

export interface HdtSentence extends NmeaSentence {
  sentenceType: 'HDT';
  heading: number;
}

export interface GstSentence extends NmeaSentence {
  sentenceType: 'GST';
  time: string;
  rms: number;
  stdSemiMajor: number;
  stdSemiMinor: number;
  orientation: number;
  stdLatitudeError: number;
  stdLongitudeError: number;
  stdAltitudeError: number;
}

export interface VtgSentence extends NmeaSentence {
  sentenceType: 'VTG';
  trackTrueNorth: number;
  trackMagneticNorth: number;
  speedKnots: number;
  speedKmh: number;
  /** A letter; empty if the receiver doesn't send a mode. */
  mode: string;
}

export type GnssSentence = GgaSentence | HdtSentence | GstSentence | VtgSentence;

/** The fix quality by its value in a GGA sentence. */
export const GgaFixQuality = {
  0: 'Invalid',
  1: 'GPS fix (SPS)',
  2: 'DGPS fix',
  3: 'PPS fix',
  4: 'Real Time Kinematic',
  5: 'Float RTK',
  6: 'Estimated (dead reckoning)',
  7: 'Manual input mode',
  8: 'Simulation mode',
} as const;
