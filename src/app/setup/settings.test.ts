// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { createProtocol } from '../../protocol';
import { talvaneInstrumentDescriptor } from '../../protocol/talvane';
import { BoundedNumber } from './bounded-number';
import { settingsTables } from './settings-tables';
import { partsOf, type Setting } from './settings';

const protocol = createProtocol(talvaneInstrumentDescriptor);

/**
 * Other settings yield an empty list, which flatMap drops. The first parameter's path identifies a
 * number.
 */
const numbers = Object.values(settingsTables).flatMap((table) =>
  Object.values<Setting>(table).flatMap(({ parameters, initial }) => {
    const number = initial();
    return number instanceof BoundedNumber ? [{ path: parameters[0].path, number }] : [];
  }),
);

test('each number has limits, and the command accepts every number within them', () => {
  for (const { path, number } of numbers) {
    const [key, member] = partsOf(path);
    // The command's name is the key with a capital: "mission" gives setMission. Only "trigger" is
    // shortened, to setTrig.
    const name = key === 'trigger' ? 'Trig' : key[0].toUpperCase() + key.slice(1);
    const makeCommand = protocol[`set${name}` as 'setMission'];
    // A stray value is accepted although it lies outside the limits, such as 9999 for a latitude.
    // Without one, the minimum is simply tried twice.
    const { min, max, stray = min } = number;
    // The path is on both sides so that a failure names the setting.
    expect({ path, min, max }).toEqual({ path, min: expect.any(Number), max: expect.any(Number) });
    // Nothing is asserted here: a command that throws for a value fails the test.
    for (const value of [min, max, stray]) makeCommand({ [member]: value });
  }
});

test.each([
  ['mission.range', { min: 2, max: 50, stray: undefined }],
  ['mission.soundVelocity', { min: 1300, max: 1700, stray: 0 }],
  ['trigger.altimeterInterval', { min: 2, max: 20, stray: 0 }],
  ['usbl.latitude', { min: -90, max: 90, stray: 9999 }],
])('the limits of %s are %o', (path, limits) => {
  expect(numbers.find((setting) => setting.path === path)?.number).toMatchObject(limits);
});
