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
  mode: string;
}

export type GnssSentence = GgaSentence | HdtSentence | GstSentence | VtgSentence;

/** A kind of sentence seen on the link. */
export interface GnssMessageType {
  type: string;
  isSupported: boolean;
  /** Passed on to the instrument. */
  doRelay: boolean;
}
