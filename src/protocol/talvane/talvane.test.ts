import { expect, test } from 'vitest';
import { createProtocol, type CommandDefinition } from '..';
import { talvaneCommands, talvaneInstrumentDescriptor } from '.';

const definitions: CommandDefinition[] = Object.values(talvaneCommands);
const subCommands = definitions.flatMap((definition) => definition.subCommands);

test('no two commands share a name or a keyword', () => {
  expect(new Set(subCommands.map(({ apiName }) => apiName)).size).toBe(subCommands.length);
  expect(new Set(subCommands.map(({ command }) => command)).size).toBe(subCommands.length);
});

test('the protocol has its functions in the order of the table', () => {
  const names = Object.keys(createProtocol(talvaneInstrumentDescriptor));
  expect(names).toEqual([...subCommands.map(({ apiName }) => apiName), 'setLimit', 'setNmea']);
  expect(names.slice(0, 3)).toEqual(['upload', 'fwSetPending', 'fwConfirm']);
});

/** The compiler must refuse these calls. At run time they fail too, or are harmless. */
test('wrong names and values do not compile', () => {
  const protocol = createProtocol(talvaneInstrumentDescriptor);
  // @ts-expect-error misspelt parameter
  expect(() => protocol.setBottomTrack({ maxVelocty: 2 })).toThrow();
  // @ts-expect-error value outside the list
  expect(() => protocol.setBottomTrack({ mode: 'FAST' })).toThrow();
  // @ts-expect-error text for a number
  expect(() => protocol.setMission({ range: '10' })).toThrow();
  // @ts-expect-error required parameter missing
  expect(() => protocol.download({ startAddress: 0 })).toThrow();
  // @ts-expect-error required value missing
  expect(() => protocol.setClockAsString()).toThrow();
  // @ts-expect-error value outside the list, given bare
  expect(() => protocol.setFieldCal(3)).toThrow();
  // @ts-expect-error a read-out takes no argument
  expect(() => protocol.getAll(true)).toThrow();
  // @ts-expect-error a flag is sent whatever its value
  expect(protocol.saveSettings({ config: false }).commandString).toBe('SAVE,CONFIG');
  // @ts-expect-error misspelt function
  expect(protocol.setBotomTrack).toBeUndefined();
});
