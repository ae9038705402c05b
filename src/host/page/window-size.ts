const contentSize = { width: 1200, height: 800 };

/** Gives a new window its size. The browser reduces the size to the free part of the screen. */
export function fitWindow(): void {
  const [{ type }] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  if (type !== 'navigate') return; // after a reload, the window keeps the size that the user has chosen
  const frame = { width: outerWidth - innerWidth, height: outerHeight - innerHeight };
  resizeTo(contentSize.width + frame.width, contentSize.height + frame.height);
}
