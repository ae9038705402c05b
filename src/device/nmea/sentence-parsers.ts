/*
 * Turns single NMEA sentences into objects with named members. Each parser opens its sentence with
 * `openSentence`, which checks the type, and then reads fields by index, where 0 is the address.
 * The checksum is only passed on: `parseNmeaSentence` compares it and removes line ends before it
 * calls a parser.
 */
import type { GgaSentence, GstSentence, HdtSentence, VtgSentence } from './sentences';

/** Checks the type of a sentence, and returns functions that read its fields. A missing field is read as empty. */
function openSentence(sentence: string, type: string) {
  // A sentence without `*` gets an empty checksum.
  const [body = '', checkSum = ''] = sentence.split('*');
  const fields = body.split(',');
  const address = fields[0];
  // In `$GPGGA`, index 0 is the `$`, 1 and 2 are the talker, and the type starts at 3.
  if (address.slice(3) !== type) throw new Error(`Not a ${type} message`);
  const talkerId = address.slice(1, 3);
  const text = (index: number) => fields[index] ?? '';
  const real = (index: number) => parseFloat(text(index));
  return {
    talkerId,
    checkSum,
    text,
    real,
    integer: (index: number) => parseInt(text(index), 10),
    // Tells an empty field from a number, where `real` would give NaN.
    optionalReal: (index: number) => (text(index) === '' ? undefined : real(index)),
    /** Converts "hhmmss.ss" into "hh:mm:ss.ss". */
    time: (index: number) =>
      [text(index).slice(0, 2), text(index).slice(2, 4), text(index).slice(4)].join(':'),
    /** Reads an angle, in which degrees and minutes are not separated. */
    angle: (index: number, degreeDigits: number) =>
      parseInt(text(index).slice(0, degreeDigits), 10) + parseFloat(text(index).slice(degreeDigits)) / 60,
    /** Joins fields (by index) and texts into one text. */
    join: (...parts: (number | string)[]) =>
      [talkerId + type, ...parts.map((part) => (typeof part === 'number' ? text(part) : part))].join(','),
  };
}

/**
 * Angles keep no sign; the direction letters tell the hemisphere. Latitudes have two digits of
 * degrees and longitudes three: `4807.038` is 48 + 7.038 / 60 = 48.1173. Fields 10 and 12 are
 * skipped, and `asString` has a fixed `M` in their places.
 */
export function parseGga(sentence: string): GgaSentence {
  const { talkerId, checkSum, text, real, integer, optionalReal, time, angle, join } = openSentence(
    sentence,
    'GGA',
  );
  return {
    talkerId,
    sentenceType: 'GGA',
    time: time(1),
    latitude: angle(2, 2),
    latitudeDirection: text(3),
    longitude: angle(4, 3),
    longitudeDirection: text(5),
    quality: integer(6),
    numberOfSatellites: integer(7),
    horizontalDilutionOfPrecision: real(8),
    altitudeInMeter: real(9),
    geoidalSeparationInMeter: real(11),
    dgpsCorrectionAge: optionalReal(13),
    dgpsStationId: optionalReal(14),
    asString: join(1, 2, 3, 4, 5, 6, 7, 8, 9, 'M', 11, 'M', 13, 14),
    checkSum,
  };
}

/**
 * `asString` ends after the heading, without the `T` that follows it in the sentence.
 */
export function parseHdt(sentence: string): HdtSentence {
  const { talkerId, checkSum, real, join } = openSentence(sentence, 'HDT');
  return { talkerId, sentenceType: 'HDT', heading: real(1), asString: join(1), checkSum };
}

/**
 * Empty fields become NaN, except for the time, which becomes `::`.
 */
export function parseGst(sentence: string): GstSentence {
  const { talkerId, checkSum, real, time, join } = openSentence(sentence, 'GST');
  return {
    talkerId,
    sentenceType: 'GST',
    time: time(1),
    rms: real(2),
    stdSemiMajor: real(3),
    stdSemiMinor: real(4),
    orientation: real(5),
    stdLatitudeError: real(6),
    stdLongitudeError: real(7),
    stdAltitudeError: real(8),
    asString: join(1, 2, 3, 4, 5, 6, 7, 8),
    checkSum,
  };
}

/**
 * The numbers are at odd indexes, each followed by its letter. A sentence that ends before field 9
 * gets an empty mode.
 */
export function parseVtg(sentence: string): VtgSentence {
  const { talkerId, checkSum, text, real, join } = openSentence(sentence, 'VTG');
  return {
    talkerId,
    sentenceType: 'VTG',
    trackTrueNorth: real(1),
    trackMagneticNorth: real(3),
    speedKnots: real(5),
    speedKmh: real(7),
    mode: text(9),
    asString: join(1, 'T', 3, 'M', 5, 'N', 7, 'K', 9),
    checkSum,
  };
}
