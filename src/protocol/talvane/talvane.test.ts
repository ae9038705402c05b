import { expect, test } from 'vitest';
import { createProtocol, type CommandDefinition } from '..';
import { talvaneCommands, talvaneInstrumentDescriptor } from '.';

const count = (items: readonly string[]) =>
  Object.fromEntries(
    [...new Set(items)].map((item) => [item, items.filter((other) => other === item).length]),
  );

test('the table is complete', () => {
  const definitions: CommandDefinition[] = Object.values(talvaneCommands);
  const subCommands = definitions.flatMap((definition) => definition.subCommands);
  const parameters = definitions.flatMap((definition) => definition.parameters);

  expect(definitions).toHaveLength(79);
  expect(new Set(subCommands.map(({ apiName }) => apiName)).size).toBe(125);
  expect(new Set(subCommands.map(({ command }) => command)).size).toBe(125);
  expect(count(subCommands.map(({ commandType }) => commandType))).toEqual({
    SETSPECIFIED: 60,
    GETSPECIFIED: 28,
    GETSPECIFIEDLIMIT: 26,
    LIST: 9,
    READ: 2,
  });
  expect(count(subCommands.map(({ responseParser }) => responseParser))).toEqual({
    voidOK: 56,
    multipleValuesOK: 56,
    streamFilesOK: 9,
    multipleLinesValuesOK: 3,
    listFilesTalvaneOK: 1,
  });
  expect(count(parameters.map(({ type }) => type))).toEqual({
    number: 93,
    values: 49,
    void: 27,
    string: 18,
    boolean: 4,
  });
  expect(parameters.filter(({ required }) => required)).toHaveLength(3);
});

test('the protocol has its functions in the order of the table', () => {
  const names = Object.keys(createProtocol(talvaneInstrumentDescriptor));
  expect(names).toHaveLength(127);
  expect(names.slice(0, 3)).toEqual(['upload', 'fwSetPending', 'fwConfirm']);
  expect(names.slice(-3)).toEqual(['listConfiguration', 'setLimit', 'setNmea']);
});

/** What the compiler must refuse; the calls themselves fail too, or are harmless. */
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
