/** Values of hard or soft iron in one line, with dashes for what is not known. */
export const ironText = (values: readonly (number | undefined)[]): string =>
  values.map((value) => value?.toFixed(3) ?? '--').join('  ');
