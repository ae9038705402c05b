type Goal = { readonly atMost: number } | { readonly atLeast: number };

/**
 * Prints a measured value and its goal. `npm run bench` recognizes a missed goal by its "✗", and repeats the
 * measurement before it reports the goal as missed.
 */
export function report(name: string, value: number, unit: string, goal: Goal): void {
  const [limit, isReached, direction] =
    'atMost' in goal
      ? [goal.atMost, value <= goal.atMost, 'or less']
      : [goal.atLeast, value >= goal.atLeast, 'or more'];
  const shown = value.toFixed(value < 20 ? 2 : 0);
  const shownGoal = Number(limit.toFixed(2)); // some goals are the measured time of another program
  console.log(`${isReached ? '✓' : '✗'} ${name}: ${shown} ${unit} (goal ${shownGoal} ${direction})`);
  if (!isReached) process.exitCode = 1;
}
