/*
 * Checks the content of the steps as plain data, without mounting a component. Each row of the
 * table pairs a step and a state with the expected sign and the button labels, whose order and
 * capitals count.
 */
import { expect, test } from 'vitest';
import type { FirmwarePageState } from '../../../app';
import { steps, type StepView } from './step-views';

type State = Partial<FirmwarePageState>;

/**
 * Fields that a row doesn't set are undefined in the view despite the cast. Steps are found by
 * number, since the first one has number 2.
 */
function view(number: number, state: State, showDeveloper = false): StepView {
  return steps
    .find((step) => step.number === number)!
    .view({ state: state as FirmwarePageState, showDeveloper });
}

test.each<[step: number, state: State, sign: StepView['sign'], buttons: string[]]>([
  [2, { phase: 'talvaneUploadFailed' }, 'failed', ['Cancel']],
  [3, { phase: 'talvaneVerifying' }, 'busy', []],
  [3, { phase: 'talvaneVerifyFailed' }, 'failed', ['reboot']],
  [4, { phase: 'dvlUploadFailed' }, 'failed', ['Cancel']],
  // the new main firmware is on trial
  [4, { phase: 'dvlUploadFailed', isTalvaneVerifyDone: true }, 'failed', ['Cancel', 'reboot']],
  [5, { phase: 'dvlVerifying' }, undefined, []],
  [5, { phase: 'dvlVerifying', verifyDvlError: 'slow' }, undefined, ['cancel', 'reboot']],
  [6, { phase: 'dvlCanceled' }, undefined, ['confirm', 'reboot']],
  [6, { phase: 'confirming' }, 'busy', []],
  [6, { phase: 'restoring' }, 'busy', []],
  [6, { phase: 'confirmFailed' }, 'failed', ['Cancel', 'reboot']],
  [7, { phase: 'done' }, 'done', ['OK']],
])('step %i shows what the user can do now: %o', (step, state, expectedSign, expectedButtons) => {
  // A view may omit its buttons, which equals an empty list here.
  const { sign, buttons = [] } = view(step, state);
  expect(sign).toBe(expectedSign);
  expect(buttons.map(({ label }) => label)).toEqual(expectedButtons);
});

test('only developers can abort', () => {
  const labels = (showDeveloper: boolean) =>
    view(4, { phase: 'dvlReady' }, showDeveloper).buttons?.map(({ label }) => label);
  // `dvlReady` has no case of its own, so this also covers the default content of step 4.
  expect([labels(true), labels(false)]).toEqual([['Abort', 'Continue'], ['Continue']]);
});
