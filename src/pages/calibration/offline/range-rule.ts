type Rule = (value: unknown) => true | string;

/** What marks an entry that is no number within the bounds. */
export const rangeRule = (min: number, max: number): Rule[] => [
  (value) => (Number(value) >= min && Number(value) <= max) || `Keep between ${min} and ${max}`,
  (value) => String(value ?? '').trim() !== '' || 'Required',
];
