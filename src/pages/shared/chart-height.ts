/** Minimum heights of charts in pixels: on a page that they fit into, and on a page that has to scroll anyway. */
export interface ChartHeights {
  low: number;
  readable: number;
}

/**
 * Returns the CSS height that applies. It can be used in an element of a fixed height, which is 100%.
 *
 * @param needed height in pixels of everything in that element if its charts are low
 */
export function chartHeight({ low, readable }: ChartHeights, needed = low): string {
  // The large factor turns every missing pixel into the whole difference.
  return `calc(${low}px + clamp(0px, (${needed}px - 100%) * 1000, ${readable - low}px))`;
}
