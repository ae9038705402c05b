import { expect, test } from 'vitest';
import type { Interruption, UpgradeNote } from './interruption';
import { noteAfter, noteAfterUpgrade, type Finding } from './upgrade-note';

const WAIT_END = 600_000;

const upgrades = {
  main: { trialVersion: '5.1.0-7', trialDvlVersion: '12_3' },
  DVL: { trialVersion: '5.0.0', trialDvlVersion: '13_1' },
  both: { trialVersion: '5.1.0-7', trialDvlVersion: '13_1' },
  /** Both firmwares were written again. */
  same: { trialVersion: '5.0.0', trialDvlVersion: '12_3' },
};
type Upgraded = keyof typeof upgrades;

const noteOf = (interruption: Interruption, upgraded: Upgraded = 'main'): UpgradeNote => ({
  interruption,
  previousVersion: '5.0.0',
  previousDvlVersion: '12_3',
  ...upgrades[upgraded],
  waitEnd: WAIT_END,
});

/** The instrument reports versions such as "5.0.0 12_3". */
function report(text: string): Finding {
  const [version = '', dvlVersion = ''] = text.split(' ');
  return { versions: { version, dvlVersion } };
}
const findings: Record<string, Finding> = {
  'no version': { versions: null },
  restart: 'restart',
  factoryReset: 'factoryReset',
};

test.each<[Interruption, Upgraded, moment: 'during' | 'after', finding: string, left?: Interruption]>([
  ['unchanged', 'both', 'after', 'no version', undefined],

  // the main firmware shows a power cycle at any time: only a restart can have changed it
  ['writingDvl', 'both', 'during', '5.1.0-7 12_3', 'writingDvl'],
  ['writingDvl', 'both', 'during', '5.1.0-6 12_3', 'writingDvl'], // damaged by a serial line
  ['writingDvl', 'both', 'during', 'no version', 'writingDvl'],
  ['writingDvl', 'both', 'during', '5.0.0 12_3', undefined],
  ['writingDvl', 'both', 'during', 'restart', undefined],
  ['writingDvl', 'both', 'after', '5.1.0-7 13_1', 'writingDvl'],
  ['writingDvl', 'both', 'after', '5.0.0 12_3', undefined],
  ['writingDvl', 'both', 'after', 'factoryReset', 'writingDvl'],

  // the DVL firmware shows a power cycle only after the waiting time
  ['writingDvl', 'DVL', 'during', '5.0.0 12_3', 'writingDvl'],
  ['slowDvl', 'DVL', 'during', '5.0.0 12_3', 'slowDvl'],
  ['writingDvl', 'DVL', 'after', '5.0.0 13_1', 'writingDvl'],
  ['writingDvl', 'DVL', 'after', '5.0.0 12_3', undefined],
  ['slowDvl', 'DVL', 'after', '5.0.0 12_3', undefined],
  ['notConfirmed', 'DVL', 'after', '5.0.0 13_1', 'notConfirmed'],
  ['notConfirmed', 'DVL', 'after', '5.0.0 12_3', undefined],

  // the instrument is still running the old firmware, and will restart into the new one
  ['writingTalvane', 'main', 'during', '5.0.0 12_3', 'writingTalvane'],
  ['writingTalvane', 'main', 'during', 'restart', 'writingTalvane'],
  ['writingTalvane', 'main', 'after', '5.1.0-7 12_3', 'writingTalvane'],
  ['writingTalvane', 'main', 'after', '5.0.0 12_3', undefined],

  ['notConfirmed', 'main', 'after', '5.1.0-7 12_3', 'notConfirmed'],
  ['notConfirmed', 'main', 'after', '5.0.0 12_3', undefined],
  ['notConfirmed', 'main', 'after', 'restart', undefined],
  ['notConfirmed', 'main', 'during', '5.0.0 12_3', 'notConfirmed'], // reported before the upgrade
  ['notConfirmed', 'same', 'after', '5.0.0 12_3', 'notConfirmed'], // the versions show nothing
  ['perhapsConfirmed', 'main', 'after', '5.1.0-7 12_3', 'perhapsConfirmed'],
  ['perhapsConfirmed', 'main', 'after', 'restart', undefined],

  ['restarting', 'main', 'after', '5.0.0 12_3', undefined],
  ['restarting', 'main', 'after', '5.1.0-7 12_3', 'notConfirmed'], // the restart did not take place
  ['restarting', 'DVL', 'after', '5.0.0 13_1', 'notConfirmed'],
  ['restarting', 'same', 'after', '5.0.0 12_3', undefined],

  ['notReset', 'both', 'after', '5.1.0-7 13_1', 'notReset'],
  ['notReset', 'both', 'after', 'restart', 'notReset'],
  ['notReset', 'both', 'after', 'factoryReset', undefined],
])('%s (%s), %s the waiting time, and the instrument shows "%s": %s', (...situation) => {
  const [interruption, upgraded, moment, finding, left] = situation;
  const at = moment === 'during' ? WAIT_END - 1 : WAIT_END;
  const note = noteAfter(noteOf(interruption, upgraded), findings[finding] ?? report(finding), at);
  expect(note?.interruption).toBe(left);
});

test('a repeated upgrade of firmware on trial still returns to the versions before the first upgrade', () => {
  const first = noteOf('notConfirmed', 'both');
  const second = { ...noteOf('writingDvl', 'both'), previousVersion: '5.1.0-7', previousDvlVersion: '13_1' };
  expect(noteAfterUpgrade({ ...second, interruption: 'unchanged' }, first)).toBe(first);
  expect(noteAfterUpgrade(second, first)).toEqual(noteOf('writingDvl', 'both'));
  expect(noteAfterUpgrade(second, noteOf('notReset'))).toEqual(second); // the first one was confirmed
});
