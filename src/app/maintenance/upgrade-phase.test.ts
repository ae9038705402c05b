import { expect, test } from 'vitest';
import { firmwarePageDefaults, type FirmwarePageState, type UpgradePhase } from '../app-store/page-defaults';
import { interruptionOf, type Interruption } from './interruption';
import { enterPhase } from './upgrade-phase';

const both = { talvaneUpdateNeeded: true, dvlUpdateNeeded: true };
const dvlOnly = { dvlUpdateNeeded: true };

function stateAfter(needs: Partial<FirmwarePageState>, ...phases: UpgradePhase[]): FirmwarePageState {
  const state: FirmwarePageState = { ...firmwarePageDefaults, ...needs };
  for (const phase of phases) enterPhase(state, phase);
  return state;
}

test('the start has the default flags', () => {
  expect(stateAfter(both, 'done', 'start')).toEqual({ ...firmwarePageDefaults, ...both });
});

test('an upgrade without its DVL firmware does not show the DVL steps as done', () => {
  const canceled = { uploadDvlWasCanceled: true, done3: true, done4: false, done5: false };
  expect(stateAfter(both, 'dvlUploaded', 'dvlCanceled')).toMatchObject({ ...canceled, canConfirm: true });
  expect(stateAfter(both, 'dvlCanceled', 'confirming', 'done')).toMatchObject({ ...canceled, done7: true });
});

test.each<[UpgradePhase, string, Partial<FirmwarePageState>, Interruption]>([
  ['dvlUploading', 'both firmwares', both, 'notConfirmed'],
  ['dvlUploading', 'the DVL firmware', dvlOnly, 'unchanged'],
  ['confirmFailed', 'the DVL firmware', dvlOnly, 'notConfirmed'],
])('the connection is lost in phase %s of an upgrade of %s', (phase, _, needs, interruption) => {
  expect(interruptionOf(stateAfter(needs, phase))).toBe(interruption);
});
