/** Why the instrument woke up. The index is the number in the record's status word. */
export const wakeUpStates = [
  'Bad power',
  'Power applied',
  'Break',
  'RTC alarm',
  'Watchdog',
  'Low voltage',
  'Filesystem error',
];

/** Some records have only these states. */
export const firstWakeUpStates = wakeUpStates.slice(0, 4);

export const wakeUpCodes = [
  '0 - Bad power',
  '1 - Power on',
  '2 - Break',
  '3 - RTC',
  '4 - Watchdog',
  '5 - Low voltage',
  '6 - Filesystem error',
];
