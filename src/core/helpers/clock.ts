/** Smaller changes are normal corrections of a clock that is synchronized. */
const MIN_JUMP_MS = 3000;

/** Returns how far the computer's clock is ahead of `performance.now()`, which doesn't change when the clock is set. */
export const clockOffset = (): number => Date.now() - performance.now();

/**
 * Returns whether the computer's clock was set since `clockOffset` returned this value. On some systems, this is also true after
 * the computer has slept, because `performance.now()` then stands still. So it is only a reason to compare times again.
 */
export const hasClockJumped = (offset: number): boolean => Math.abs(clockOffset() - offset) > MIN_JUMP_MS;
