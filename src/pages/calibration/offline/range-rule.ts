type Rule = (value: number | null) => true | string;

/** Mark a number outside the limits, and an empty field. */
export const rangeRule = (min: number, max: number): Rule[] => [
  (value) => value === null || (value >= min && value <= max) || `Keep between ${min} and ${max}`,
  (value) => value !== null || 'Required',
];
