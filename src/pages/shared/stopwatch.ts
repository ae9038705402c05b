/** Returns a function that returns the seconds since its previous call, or since its creation. */
export function createStopwatch(): () => number {
  let before = performance.now();
  return () => {
    const now = performance.now();
    const passed = (now - before) / 1000;
    before = now;
    return passed;
  };
}
