export const defaultSeriesLabels = ['Series 1', 'Series 2', 'Series 3', 'Series 4', 'Series 5'];

/** The given labels, or numbered ones where those do not match the number of series. */
export function labelsFor(labels: readonly string[], prefix: string, count: number): readonly string[] {
  const isUsable = labels.length === count && !(count === 1 && labels[0] === '');
  return isUsable ? labels : Array.from({ length: count }, (_, index) => `${prefix} ${index}`);
}
