import { errorOfKind } from '../../core';
import { nmeaChecksum } from '../../protocol';
import { parseGga, parseGst, parseHdt, parseVtg } from './sentence-parsers';
import type { GnssSentence } from './sentences';

const parsers: Readonly<Record<string, (sentence: string) => GnssSentence>> = {
  GGA: parseGga,
  HDT: parseHdt,
  GST: parseGst,
  VTG: parseVtg,
};

/** The name of the error for a damaged sentence. */
export const NMEA_CHECKSUM_ERROR = 'NmeaChecksumError';

/** Parses a line of a GNSS receiver. Returns undefined for an undamaged sentence of an unsupported type. */
export function parseNmeaSentence(line: string): GnssSentence | undefined {
  const sentence = line.replace(/[\r\n]/g, '');
  if (!sentence.startsWith('$')) throw new Error('Not a NMEA message');
  const address = sentence.split(',', 1)[0];
  const given = sentence.slice(-2);
  const computed = nmeaChecksum(sentence.slice(1, -3));
  if (given !== computed) {
    const message = `Invalid checksum on ${address}. Expected ${given} but got ${computed}`;
    throw errorOfKind(NMEA_CHECKSUM_ERROR, message);
  }
  const type = address.slice(3);
  return Object.hasOwn(parsers, type) ? parsers[type](sentence) : undefined;
}
