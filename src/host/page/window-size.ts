const contentSize = { width: 1200, height: 800 };
/** No system has a wider frame. */
const maxFrameWidth = 40;

/**
 * Adds the frame to the size of a new window, which the browser has opened with the size of the content. The browser
 * reduces the size to the free part of the screen.
 */
export function fitWindow(): void {
  const [{ type }] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  if (type !== 'navigate') return; // after a reload, the window keeps the size that the user has chosen
  const frame = { width: outerWidth - innerWidth, height: outerHeight - innerHeight };
  // The browser remembers the zoom. A zoomed page doesn't see its inner size in the pixels of the screen.
  const isZoomed = Math.abs(frame.width) > maxFrameWidth;
  const isMaximized = outerWidth > contentSize.width + maxFrameWidth;
  if (isZoomed || isMaximized) return;
  resizeTo(contentSize.width + frame.width, contentSize.height + frame.height);
}
