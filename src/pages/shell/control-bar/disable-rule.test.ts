/*
 * Compares the full list of enabled controls with the expected one for each situation of the
 * instrument. A control that is enabled by mistake therefore fails a case just as a missing one
 * does.
 */
import { expect, test } from 'vitest';
import { isControlDisabled, type ControlKey, type ControlState } from './disable-rule';

const keys: ControlKey[] = ['simulate', 'play', 'pause', 'stop', 'addTag', 'applyCommands', 'record'];
const idle: ControlState = {
  isInstrumentConnected: true,
  isStreaming: false,
  isFieldCalibrating: false,
  connectionType: 'NETWORK',
};
const measuring = { ...idle, isStreaming: true };

// Each state differs from `idle` or `measuring` only in what its name says. The blocker, for
// example, takes away `play`, the one control that an idle instrument has.
test.each<[string, ControlState, ControlKey[], blocker?: string]>([
  ['an idle instrument', idle, ['play']],
  ['a measurement', measuring, ['simulate', 'pause', 'stop', 'addTag', 'applyCommands', 'record']],
  [
    'a field calibration',
    { ...measuring, isFieldCalibrating: true },
    ['simulate', 'stop', 'addTag', 'applyCommands', 'record'],
  ],
  ['a file', { ...measuring, connectionType: 'FILE' }, ['pause', 'stop']],
  ['other work', idle, [], 'A firmware upgrade is in progress'],
  ['no instrument', { ...idle, isStreaming: null }, []],
  ['a lost link', { ...measuring, isInstrumentConnected: false }, []],
])('%s enables the right controls', (_situation, state, enabled, blocker) => {
  // The filter keeps the order of `keys`, so the expected lists have to follow it.
  expect(keys.filter((key) => !isControlDisabled(key, state, blocker))).toEqual(enabled);
});
