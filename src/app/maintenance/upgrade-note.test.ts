import { expect, test } from 'vitest';
import type { Interruption, UpgradeNote } from './interruption';
import { noteAfter, noteAfterUpgrade, type Finding } from './upgrade-note';

const WAIT_END = 600_000;

const noteOf = (interruption: Interruption, trialVersion = '5.1.0-7'): UpgradeNote => ({
  interruption,
  previousVersion: '5.0.0',
  trialVersion,
  waitEnd: interruption.startsWith('writing') ? WAIT_END : 0,
});

const oldMain: Finding = { version: '5.0.0' };
const newMain: Finding = { version: '5.1.0-7' };
const damagedMain: Finding = { version: '5.1.0-6' };
const unknownMain: Finding = { version: undefined };

test.each<[Interruption, moment: 'during' | 'after', Finding, left: Interruption | undefined]>([
  ['unchanged', 'after', unknownMain, undefined],

  ['writingDvl', 'during', newMain, 'writingDvl'],
  ['writingDvl', 'during', damagedMain, 'writingDvl'],
  ['writingDvl', 'during', unknownMain, 'writingDvl'],
  ['writingDvl', 'after', newMain, 'writingDvl'],
  ['writingDvl', 'after', 'restart', undefined],
  ['writingDvl', 'during', oldMain, undefined], // only a restart can have changed the main firmware
  ['writingDvl', 'after', 'factoryReset', 'writingDvl'],

  // the instrument is still running the old firmware, and will restart into the new one
  ['writingTalvane', 'during', oldMain, 'writingTalvane'],
  ['writingTalvane', 'during', 'restart', 'writingTalvane'],
  ['writingTalvane', 'after', newMain, 'writingTalvane'],
  ['writingTalvane', 'after', oldMain, undefined],

  ['notConfirmed', 'after', newMain, 'notConfirmed'],
  ['notConfirmed', 'after', oldMain, undefined],
  ['notConfirmed', 'after', 'restart', undefined],
  ['perhapsConfirmed', 'after', newMain, 'perhapsConfirmed'],
  ['perhapsConfirmed', 'after', 'restart', undefined],

  ['restarting', 'after', oldMain, undefined],
  ['restarting', 'after', newMain, 'notConfirmed'], // the restart did not take place

  ['notReset', 'after', newMain, 'notReset'],
  ['notReset', 'after', 'restart', 'notReset'],
  ['notReset', 'after', 'factoryReset', undefined],
])('%s, %s the waiting time, and the instrument shows %o: %s', (interruption, moment, finding, left) => {
  const now = moment === 'during' ? WAIT_END - 1 : WAIT_END;
  expect(noteAfter(noteOf(interruption), finding, now)?.interruption).toBe(left);
});

test('the version of the main firmware shows nothing if the upgrade did not change it', () => {
  const note = noteOf('notConfirmed', '5.0.0');
  expect(noteAfter(note, { version: '5.2.0' }, WAIT_END)).toBe(note);
});

test('a repeated upgrade of firmware on trial still returns to the version before the first upgrade', () => {
  const first = noteOf('notConfirmed');
  const second = { ...noteOf('writingDvl'), previousVersion: '5.1.0-7' };
  expect(noteAfterUpgrade({ ...second, interruption: 'unchanged' }, first)).toBe(first);
  expect(noteAfterUpgrade(second, first)).toEqual({ ...second, previousVersion: '5.0.0' });
  expect(noteAfterUpgrade(second, noteOf('notReset'))).toEqual(second); // the first one was confirmed
});
