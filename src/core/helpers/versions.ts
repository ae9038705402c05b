interface VersionOptions {
  /** Compare the parts as texts. */
  lexicographical?: boolean;
  /** Fill the shorter version with zeros. */
  zeroExtend?: boolean;
}

/** Compares versions such as "1.2.3". Returns 1, 0 or -1, or NaN if one of the texts is not a version. */
export function compareVersions(
  a: string,
  b: string,
  { lexicographical = false, zeroExtend = false }: VersionOptions = {},
): number {
  const partsOfA = a.split('.');
  const partsOfB = b.split('.');
  const valid = lexicographical ? /^[0-9A-Za-z]*$/ : /^[0-9]+$/;
  if (![...partsOfA, ...partsOfB].every((part) => valid.test(part))) return NaN;

  if (zeroExtend) {
    while (partsOfA.length < partsOfB.length) partsOfA.push('0');
    while (partsOfB.length < partsOfA.length) partsOfB.push('0');
  }
  for (const [index, part] of partsOfA.entries()) {
    const other = partsOfB[index];
    if (other === undefined) return 1;
    const [left, right] = lexicographical ? [part, other] : [Number(part), Number(other)];
    if (left !== right) return left > right ? 1 : -1;
  }
  return partsOfA.length === partsOfB.length ? 0 : -1;
}
