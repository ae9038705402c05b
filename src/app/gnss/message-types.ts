/** A type of sentence that the receiver has sent. */
export interface GnssMessageType {
  /** The last three characters of its address, such as "GGA". */
  type: string;
  /** The instrument can use this type. */
  isSupported: boolean;
  /** Sentences of this type are forwarded to the instrument. */
  doRelay: boolean;
}

const supportedTypes = ['GGA', 'HDT'];
/** Receivers have far fewer types, but noise on the line creates new ones without end. */
const MAX_TYPES = 100;

/**
 * Returns the sorted list including the type of the line, or the same list if it already contains the type.
 * @param isForwarding a new type that the instrument can use is then forwarded, too
 */
export function withTypeOf(line: string, known: GnssMessageType[], isForwarding: boolean): GnssMessageType[] {
  const type = /^\$\w\w(\w{3}),/.exec(line)?.[1];
  if (!type || known.length >= MAX_TYPES || known.some((entry) => entry.type === type)) return known;
  const isSupported = supportedTypes.includes(type);
  const added = { type, isSupported, doRelay: isForwarding && isSupported };
  return [...known, added].sort((one, other) => (one.type < other.type ? -1 : 1));
}
