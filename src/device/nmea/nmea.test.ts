/*
 * Checks the path from a received line to its parsed members: the checksum, the choice of a parser
 * by type, and the reading of fields, including empty and missing ones. Sentences without a
 * literal checksum get a computed one from `withChecksum`, so that a case fails only for its
 * content.
 */
import { expect, it } from 'vitest';
import { isErrorOfKind } from '../../core';
import { nmeaChecksum } from '../../protocol';
import { NMEA_CHECKSUM_ERROR, parseNmeaSentence } from './parse-nmea-sentence';
import { parseHdt } from './sentence-parsers';

/**
 * The checksum covers the text between `$` and `*`, the same part that the parser cuts out.
 */
const withChecksum = (content: string) => `$${content}*${nmeaChecksum(content)}\r\n`;
/**
 * Has a literal checksum, so `nmeaChecksum` itself is tested against a fixed value.
 */
const GGA = '$GPGGA,123519,4807.038,N,01131.000,E,1,08,0.9,545.4,M,46.9,M,,*47';

it('reads a position', () => {
  expect(parseNmeaSentence(`${GGA}\r\n`)).toEqual({
    talkerId: 'GP',
    sentenceType: 'GGA',
    time: '12:35:19',
    latitude: expect.closeTo(48.1173, 9),
    latitudeDirection: 'N',
    longitude: expect.closeTo(11 + 31 / 60, 9),
    longitudeDirection: 'E',
    quality: 1,
    numberOfSatellites: 8,
    horizontalDilutionOfPrecision: 0.9,
    altitudeInMeter: 545.4,
    geoidalSeparationInMeter: 46.9,
    dgpsCorrectionAge: undefined,
    dgpsStationId: undefined,
    asString: 'GPGGA,123519,4807.038,N,01131.000,E,1,08,0.9,545.4,M,46.9,M,,',
    checkSum: '47',
  });
});

// Each case lists only the members of interest, since `toMatchObject` ignores others. The VTG
// sentence without a mode still ends with a comma in `asString`, because the missing field is
// joined as empty text.
it.each([
  ['GNHDT,274.07,T', { heading: 274.07, asString: 'GNHDT,274.07' }],
  [
    'GPVTG,054.7,T,034.4,M,005.5,N,010.2,K,A',
    { trackTrueNorth: 54.7, trackMagneticNorth: 34.4, speedKnots: 5.5, speedKmh: 10.2, mode: 'A' },
  ],
  ['GPVTG,,T,,M,0.0,N,0.0,K', { trackTrueNorth: NaN, mode: '', asString: 'GPVTG,,T,,M,0.0,N,0.0,K,' }],
  [
    'GPGST,172814.5,0.006,0.023,0.020,273.6,0.021,0.022,0.031',
    { time: '17:28:14.5', rms: 0.006, stdSemiMinor: 0.02, orientation: 273.6, stdAltitudeError: 0.031 },
  ],
  // Southern and western positions have no sign: the letters show the hemisphere.
  [
    'GPGGA,1,4807.038,S,01131.000,W,2,8,1,5,M,4,M,3.5,0120',
    {
      latitude: expect.closeTo(48.1173, 9),
      longitudeDirection: 'W',
      dgpsCorrectionAge: 3.5,
      dgpsStationId: 120,
    },
  ],
  ['GPGGA,,,,,,0,00,,,M,,M,,', { time: '::', latitude: NaN, quality: 0, altitudeInMeter: NaN }],
])('reads %s', (content, members) => {
  expect(parseNmeaSentence(withChecksum(content))).toMatchObject(members);
});

it('ignores unknown sentences, but reports damaged ones', () => {
  expect(parseNmeaSentence(withChecksum('GPGSV,1,1,00'))).toBeUndefined();
  // The type is `toString` here, which each object inherits: a lookup without `Object.hasOwn`
  // would call that method.
  expect(parseNmeaSentence(withChecksum('PXtoString,1'))).toBeUndefined();
  expect(() => parseNmeaSentence(GGA.slice(1))).toThrow('Not a NMEA message');
  // Without a `*`, the last two characters, `00`, are taken as the checksum. It is checked before
  // the type, so unsupported sentences are reported too.
  expect(() => parseNmeaSentence('$GPGSV,1,1,00')).toThrow('Invalid checksum on $GPGSV');
  expect(() => parseHdt(GGA)).toThrow('Not a HDT message');
  const failure = (() => {
    try {
      // The error is caught and returned, so that both its message and its kind can be checked.
      return parseNmeaSentence(GGA.replace('*47', '*48'));
    } catch (error) {
      return error;
    }
  })();
  expect(String(failure)).toContain('Invalid checksum on $GPGGA. Expected 48 but got 47');
  expect(isErrorOfKind(failure, NMEA_CHECKSUM_ERROR)).toBe(true);
});
