const listeners = new Set<() => void>();
let isWatching = false;

/**
 * Calls `listener` whenever a CSS pixel has a different number of device pixels: the window was moved to a monitor with
 * another scaling, or the page was zoomed. The page can keep its size in CSS pixels. Returns a function that ends this.
 */
export function onPixelRatioChange(listener: () => void): () => void {
  listeners.add(listener);
  if (!isWatching) watchRatio();
  isWatching = true;
  return () => void listeners.delete(listener);
}

/** The query contains the current ratio, so it reports only the next change. */
function watchRatio(): void {
  const report = () => {
    watchRatio();
    for (const listener of listeners) listener();
  };
  matchMedia(`(resolution: ${devicePixelRatio}dppx)`).addEventListener('change', report, { once: true });
}
