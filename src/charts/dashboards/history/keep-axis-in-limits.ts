import { insideLimits } from '../../components/history/clamp-axis-interval';
import type { Axis } from '../../kit';

const REST_MS = 100;

/** Returns an axis to its limits when the user has stopped moving it. Call the returned function to end this. */
export function keepAxisInLimits(axis: Axis, startLimit?: number, endLimit?: number): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const stop = axis.on('intervalChange', () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      const { start, end } = axis.interval;
      const next = insideLimits({ start, end }, startLimit, endLimit);
      if (next.start !== start || next.end !== end) axis.setInterval(next);
    }, REST_MS);
  });
  return () => {
    clearTimeout(timer);
    stop();
  };
}
