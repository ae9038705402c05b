interface Steps {
  /** Without a step, or with "any", the number changes by 1. */
  step?: number | string;
  min?: number | string;
  max?: number | string;
}

/** 1.1 + 1 is not exactly 2.1. */
const withoutRoundingError = (value: number) => Number(value.toPrecision(15));

/**
 * Returns the number after one step up or down, as the browser's own number fields do: a number between two steps goes
 * to the next step, counted from `min`, and a number beyond the limits never moves further away.
 */
export function stepNumber(value: number, direction: 1 | -1, { step, min, max }: Steps): number {
  const isFree = step === 'any';
  const size = Number(step) || 1;
  const [lowest, highest] = [Number(min ?? -Infinity), Number(max ?? Infinity)];
  const base = isFree ? value : Number.isFinite(lowest) ? lowest : 0;
  const valueAt = (count: number) => withoutRoundingError(base + count * size);
  const count = (value - base) / size;
  const nearest = Math.round(count);
  const next =
    valueAt(nearest) === value ? nearest + direction : direction > 0 ? Math.ceil(count) : Math.floor(count);
  const stepped = Math.min(Math.max(valueAt(next), lowest), highest);
  return (stepped - value) * direction > 0 ? stepped : value;
}
