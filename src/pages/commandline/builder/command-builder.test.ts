/*
 * Tests the command builder with the real protocol descriptors of several instrument families. A
 * helper opens a builder and adds functions that act like a user: one clicks a node by its label,
 * the other enters a value, and both return the resulting command line. The tests compare these
 * lines, and also check the command tree, the restricted access and which branches are open.
 */
import { expect, it } from 'vitest';
import { createProtocol, type InstrumentDescriptor } from '../../../protocol';
import * as families from '../../../protocol/families';
import { talvaneInstrumentDescriptor } from '../../../protocol/talvane';
import type { CommandNode } from './command-tree';
import { createCommandBuilder, INVALID_COMMAND } from './create-command-builder';

const talvane = talvaneInstrumentDescriptor as InstrumentDescriptor;
/**
 * The name comes first because it fills `%s` in the titles of the tests that run once per family.
 */
const instruments: [family: string, descriptor: InstrumentDescriptor][] = [
  ['Talvane', talvane],
  ['Ambrelo 2D', families.ambrelo2DInstrumentDescriptor],
  ['DVL', families.dvlInstrumentDescriptor],
  ['Halvestra', families.halvestraInstrumentDescriptor],
  ['Quellaro 2', families.quellaro2InstrumentDescriptor],
  ['UVRA 2', families.uvra2InstrumentDescriptor],
];

const labels = (nodes: CommandNode[] = []) => nodes.map(({ label }) => label);
/**
 * Flattens the tree with each node before its children, so a search by label finds the upper node
 * first.
 */
const below = (nodes: CommandNode[]): CommandNode[] =>
  nodes.flatMap((node) => [node, ...below(node.children ?? [])]);

async function openBuilder({ restrictAccess = false, descriptor = talvane } = {}) {
  // The type of the application's own instrument is always 'talvane'.
  const instrument = { type: descriptor.family, protocol: createProtocol(descriptor) } as never;
  const builder = await createCommandBuilder({ instrument, restrictAccess });
  const click = (label: string) => {
    // Takes the first node with this label. Commands are labelled with their `apiName`, entries
    // with their documented name, so one function can click both.
    const node = below(builder.commandList).find((known) => known.label === label)!;
    builder.selectNode(node);
    return builder.commandString.value;
  };
  const enter = (apiName: string, value: unknown) => {
    builder.updateCommand(apiName, value);
    return builder.commandString.value;
  };
  // The refs of the builder are copied as they are, so tests still read current values through
  // them.
  return { ...builder, click, enter };
}

// Compares the documentation with the protocol in both directions: a command that is missing,
// superfluous or listed twice on one side makes the sorted lists differ.
it.each(instruments)('opens every command of the %s with a valid line', async (_, descriptor) => {
  const { commandList, click } = await openBuilder({ descriptor });
  const commands = below(commandList).flatMap(({ command }) => command ?? []);
  const known = Object.values(descriptor.functions).flatMap(({ subCommands }) => subCommands);
  expect(commands.map(({ apiName }) => apiName).sort()).toEqual(known.map(({ apiName }) => apiName).sort());
  for (const { apiName, cliName } of commands) {
    // The keyword stands before the first comma. The text for an invalid command has no comma and
    // so can't equal a keyword, which means that the initial values of each command must be
    // acceptable.
    expect(click(apiName).split(',')[0]).toBe(cliName);
  }
});

it.each(instruments)('accepts every value that it offers for the %s', async (_, descriptor) => {
  const { commandList, click, enter } = await openBuilder({ descriptor });
  const refused = below(commandList).flatMap(({ command, entry }) => {
    // Other kinds of commands are skipped here, because only this kind is tried with specific
    // values.
    if (command?.commandType !== 'SETSPECIFIED') return [];
    return Object.values(entry!.parametersDef ?? {}).flatMap(({ apiName, type, valuesDef }) => {
      // Without a list of values, a boolean offers both states and a void parameter offers 'yes'.
      // Other types, such as free numbers, offer nothing to try.
      const offered =
        valuesDef?.map(({ value }) => value) ?? { boolean: [true, false], void: ['yes'] }[type as string];
      return (offered ?? []).filter((value) => {
        // Selecting the command again resets its parameters, so each value is tried alone and an
        // earlier refusal can't affect the next one.
        click(command.apiName);
        return enter(apiName, value) === INVALID_COMMAND;
      });
    });
  });
  // Comparing with an empty list makes a failure print the refused values.
  expect(refused).toEqual([]);
});

it('shows users the public commands, in the documented order', async () => {
  const { commandList, click, selectedDef } = await openBuilder({ restrictAccess: true });
  expect(labels(commandList)).toEqual(['ACTION', 'INFO', 'CONFIGURATION', 'CALIBRATION']);
  const actions = labels(commandList[0].children);
  expect(actions.slice(0, 3)).toEqual(['Start', 'Stop', 'Trigger']);
  // This command is restricted, so it must be missing from the public tree.
  expect(actions).not.toContain('Format recorder');
  click('AHRS settings');
  const parameters = Object.keys(selectedDef.value!.parametersDef!);
  // Checks the order and the hiding at once: FREQ leads the list, and the restricted TYPE is left
  // out.
  expect([parameters[0], parameters.includes('TYPE')]).toEqual(['FREQ', false]);
});

// Each row has a command, the values entered one after another, and the expected line. A later
// value replaces an earlier one of the same parameter: 'yes' and then 'no' turns SAVE,ALL back
// into SAVE. An emptied field removes its parameter, whereas NaN stays and makes the command
// invalid. A query starts with everything selected, so turning off `dataStream` changes
// GETALTI,PL,DS,DF into GETALTI,PL,DF.
it.each([
  ['saveSettings', [['all', 'yes']], 'SAVE,ALL'],
  [
    'saveSettings',
    [
      ['all', 'yes'],
      ['all', 'no'],
    ],
    'SAVE',
  ],
  [
    'setEthernet',
    [
      ['ip', '10.0.0.2'],
      ['gateway', '10.0.0.1'],
      ['gateway', ''],
    ],
    'SETETH,IP="10.0.0.2"',
  ],
  ['getAltimeter', [], 'GETALTI,PL,DS,DF'],
  ['getAltimeter', [['dataStream', false]], 'GETALTI,PL,DF'],
  ['setAltimeter', [['powerLevel', '-20']], 'SETALTI,PL=-20'],
  ['setAltimeter', [['powerLevel', -30]], INVALID_COMMAND],
  ['setAltimeter', [['powerLevel', NaN]], INVALID_COMMAND],
  [
    'setAltimeter',
    [
      ['powerLevel', -20],
      ['powerLevel', null],
    ],
    'SETALTI',
  ],
  ['setClockAsString', [], 'SETCLOCKSTR,TIME=""'],
  ['getClockAsString', [], 'GETCLOCKSTR'],
  ['setFieldCal', [['mode', 1]], 'SETFIELDCAL,MODE=1'],
  ['download', [], 'DOWNLOAD,SA=0,LEN=0'],
  ['setFastPressure', [['enable', 1]], 'SETFASTPRESSURE,EN=1'],
  ['applyTag', [['name', 'a"b']], INVALID_COMMAND],
] as [string, [string, unknown][], string][])('%s with %j', async (command, entries, line) => {
  // Opened without restrictions, so the rows may use restricted commands too.
  const { click, enter, commandString } = await openBuilder();
  click(command);
  for (const [name, value] of entries) enter(name, value);
  expect(commandString.value).toBe(line);
});

it('opens one branch at a time, and builds a command of another branch that its arrow opened', async () => {
  const { click, expandedNodes, enter, commandString } = await openBuilder();
  click('CONFIGURATION');
  click('AHRS settings');
  expect(expandedNodes.value).toEqual(['CONFIGURATION', 'CONFIGURATION:AHRSSettings']);
  // Does what the arrow of a tree node does: it adds an open branch without selecting anything, so
  // two entries are now open.
  expandedNodes.value.push('CONFIGURATION:altimeterSettings');
  expect(click('setAltimeter')).toBe('SETALTI');
  // Zero is a value like others and must not be dropped as if the field were empty.
  expect(enter('powerLevel', 0)).toBe('SETALTI,PL=0');
  expect(click('CONFIGURATION')).toBe('');
  // Clicking the open section closes all branches, including the one opened by the arrow, and
  // deselects the command.
  expect([expandedNodes.value, commandString.value]).toEqual([[], '']);
});

// Without an instrument there is no documentation to load, so the builder works but stays empty.
it('has no commands without an instrument', async () => {
  const builder = await createCommandBuilder({ instrument: null, restrictAccess: false });
  expect([builder.commandList, builder.commandString.value]).toEqual([[], '']);
});
