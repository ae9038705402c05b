/**
 * Prints what was measured beside its goal. `npm run bench` knows a missed one by its "✗", and measures again before it
 * believes it.
 */
export function report(
  name: string,
  value: number,
  unit: string,
  goal: number,
  direction: 'or less' | 'or more' = 'or less',
): void {
  const isReached = direction === 'or less' ? value <= goal : value >= goal;
  const shown = value.toFixed(value < 20 ? 2 : 0);
  const shownGoal = Number(goal.toFixed(2)); // some are another one's time
  console.log(`${isReached ? '✓' : '✗'} ${name}: ${shown} ${unit} (goal ${shownGoal} ${direction})`);
  if (!isReached) process.exitCode = 1;
}
