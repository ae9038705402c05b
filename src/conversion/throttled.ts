const pauseMs = 200;

/** Passes on at most five reports a second, and always the final 1. */
export function throttled(report: (fraction: number) => void = () => {}): (fraction: number) => void {
  let last = -Infinity;
  return (fraction) => {
    const now = performance.now();
    if (fraction < 1 && now - last < pauseMs) return;
    if (fraction < 1) last = now;
    report(Math.min(fraction, 1));
  };
}
