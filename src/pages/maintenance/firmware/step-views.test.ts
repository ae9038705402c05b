import { expect, test } from 'vitest';
import type { FirmwarePageState } from '../../../app';
import { steps, type StepView } from './step-views';

function view(number: number, state: Partial<FirmwarePageState>, showDeveloper = false): StepView {
  return steps
    .find((step) => step.number === number)!
    .view({ state: state as FirmwarePageState, showDeveloper });
}

const failed = { hasProgrammingError: true };
const onTrial = { isTalvaneVerifyDone: true };

test.each<[string, StepView, sign: StepView['sign'], buttons: string[]]>([
  [
    'a failed upload',
    view(2, { ...failed, isTalvaneProgramming: true, talvaneProgress: 0.5 }),
    'failed',
    ['Cancel'],
  ],
  [
    'a running verification',
    view(3, { isTalvaneProgrammingDone: true, isTalvaneVerifying: true }),
    'busy',
    [],
  ],
  ['a failed verification', view(3, { ...failed, isTalvaneProgrammingError: true }), 'failed', ['reboot']],
  ['a failed DVL upload', view(4, failed), 'failed', ['Cancel']],
  [
    'the same while new main firmware is on trial',
    view(4, { ...failed, ...onTrial }),
    'failed',
    ['Cancel', 'reboot'],
  ],
  [
    'a slow DVL verification',
    view(5, { isDvlVerifying: true, verifyDvlError: 'slow' }),
    undefined,
    ['cancel', 'reboot'],
  ],
  [
    'an aborted DVL upload',
    view(6, { ...onTrial, uploadDvlWasCanceled: true }),
    undefined,
    ['confirm', 'reboot'],
  ],
  ['a running confirmation', view(6, { canConfirm: true, isConfirming: true }), 'busy', []],
  ['a running erasure', view(6, { isConfirming: true, isTalvaneFirmWareDone: true }), 'busy', []],
  ['a failed confirmation', view(6, { ...failed, isConfirmError: true }), 'failed', ['Cancel', 'reboot']],
  ['the end', view(7, { isFirmWareDone: true }), 'done', ['OK']],
])('%s shows what can be done now', (_, { sign, buttons = [] }, expectedSign, expectedButtons) => {
  expect(sign).toBe(expectedSign);
  expect(buttons.map(({ label }) => label)).toEqual(expectedButtons);
});

test('the abort is for developers', () => {
  const { buttons } = view(4, {}, true);
  expect(buttons?.map(({ label }) => label)).toEqual(['Abort', 'Continue']);
});
