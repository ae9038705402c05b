/** Tells the seconds since it was asked before, or was made. */
export function createStopwatch(): () => number {
  let before = performance.now();
  return () => {
    const now = performance.now();
    const passed = (now - before) / 1000;
    before = now;
    return passed;
  };
}
