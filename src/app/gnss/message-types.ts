/** A kind of sentence seen on the link. */
export interface GnssMessageType {
  /** The last three characters of its address: "GGA". */
  type: string;
  /** The instrument can use it. */
  isSupported: boolean;
  /** Passed on to the instrument. */
  doRelay: boolean;
}

const supportedTypes = ['GGA', 'HDT'];
/** No receiver has nearly as many; a noisy line makes up ever new ones. */
const MAX_TYPES = 100;

/** The list with the line's type in it, sorted; the same list when there is nothing to add. */
export function withTypeOf(line: string, known: GnssMessageType[]): GnssMessageType[] {
  const type = /^\$\w\w(\w{3}),/.exec(line)?.[1];
  if (!type || known.length >= MAX_TYPES || known.some((entry) => entry.type === type)) return known;
  const added = { type, isSupported: supportedTypes.includes(type), doRelay: false };
  return [...known, added].sort((one, other) => (one.type < other.type ? -1 : 1));
}
