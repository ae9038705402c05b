// What the NMEA parser makes of a GNSS receiver's sentences. Numbers that could not be read are NaN.

interface NmeaSentence {
  talkerId: string;
  asString: string;
  checkSum: string;
}

export interface GgaSentence extends NmeaSentence {
  sentenceType: 'GGA';
  time: string;
  /** Degrees without sign; the hemisphere stands beside them. */
  latitude: number;
  latitudeDirection: string;
  longitude: number;
  longitudeDirection: string;
  /** A key of `GgaFixQuality`, where the receiver keeps to the standard. */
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
  /** A letter; empty where the receiver tells none. */
  mode: string;
}

export type GnssSentence = GgaSentence | HdtSentence | GstSentence | VtgSentence;

/** By the value that a GGA sentence tells. */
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
