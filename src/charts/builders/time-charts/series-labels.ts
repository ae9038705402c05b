export const defaultSeriesLabels = ['Series 1', 'Series 2', 'Series 3', 'Series 4', 'Series 5'];

/** Returns the given labels, or numbered labels if their number differs from the number of series. */
export function labelsFor(labels: readonly string[], prefix: string, count: number): readonly string[] {
  const isUsable = labels.length === count && !(count === 1 && labels[0] === '');
  return isUsable ? labels : Array.from({ length: count }, (_, index) => `${prefix} ${index}`);
}
