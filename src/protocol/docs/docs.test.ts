import { expect, it, test } from 'vitest';
import * as families from '../families';
import { talvaneCommands } from '../talvane';
import type { CommandTable, ParameterDefinition } from '../types';
import { commandDocsForType, type ParameterDoc } from '.';

const docs = (await commandDocsForType('talvane'))!;
const entry = (id: string) => docs.find((doc) => doc.id === id)!;

it('documents every entry of the command table, in its order', () => {
  expect(docs.map(({ id }) => id)).toEqual(Object.keys(talvaneCommands));
});

const documentedTypes: Partial<Record<ParameterDefinition['type'], ParameterDoc['type'][]>> = {
  number: ['integer', 'float', 'values'],
  boolean: ['boolean', 'values'],
  values: ['values', 'enum'],
};

test.each<[type: string, table: CommandTable]>([
  ['ambrelo2D', families.ambrelo2DCommands],
  ['dvl', families.dvlCommands],
  ['halvestra', families.halvestraCommands],
  ['quellaro2', families.quellaro2Commands],
  ['talvane', talvaneCommands],
  ['uvra2', families.uvra2Commands],
])('the documentation of the type %s agrees with its commands', async (type, table) => {
  const entries = (await commandDocsForType(type))!.filter(({ docOnly }) => !docOnly);
  expect(entries.map(({ id }) => id)).toEqual(Object.keys(table));

  for (const { id, commands, parametersDef = {} } of entries) {
    const { subCommands, parameters } = table[id];
    expect(
      Object.entries(commands).map(([keyword, { apiName, commandType }]) => [keyword, apiName, commandType]),
    ).toEqual(subCommands.map(({ command, apiName, commandType }) => [command, apiName, commandType]));

    const documented = parameters.filter(({ argument }) => argument in parametersDef);
    expect(Object.keys(parametersDef)).toEqual(documented.map(({ argument }) => argument));
    for (const parameter of documented) {
      const doc = parametersDef[parameter.argument];
      expect([doc.apiName, doc.required]).toEqual([parameter.apiName, parameter.required]);
      expect(documentedTypes[parameter.type] ?? [parameter.type]).toContain(doc.type);
      const choices = (doc.valuesDef ?? []).map(({ value }) => value);
      expect(parameter.values ?? []).toEqual(expect.arrayContaining(choices));
    }
  }
});

it('omits parameters without a function in the family, and adds entries that are not commands', async () => {
  const quellaro = (await commandDocsForType('quellaro2'))!;
  const burst = quellaro.find(({ id }) => id === 'burstSettings')!.parametersDef!;
  expect(burst).not.toHaveProperty('ALTI');
  expect(burst.DF.valuesDef).toMatchObject([{ value: 3, enumValue: 'DF3' }]);
  const dvl = (await commandDocsForType('dvl'))!;
  expect(dvl[5]).toMatchObject({ id: 'wakeProcessor', docOnly: true, scope: 'ALL' });
});

it('uses the data of the command table', () => {
  expect(entry('altimeterSettings')).toMatchObject({
    scope: ['COMMAND'],
    sectionType: 'CONFIGURATION',
    commands: {
      SETALTI: { apiName: 'setAltimeter', commandType: 'SETSPECIFIED', sortIndex: 10 },
      GETALTI: { apiName: 'getAltimeter', commandType: 'GETSPECIFIED', sortIndex: 20 },
      GETALTILIM: { apiName: 'getAltimeterLimits', commandType: 'GETSPECIFIEDLIMIT', sortIndex: 30 },
    },
    parametersDef: {
      PL: { apiName: 'powerLevel', type: 'float', limit: { ranges: [{ min: -20, max: 0 }], values: [-100] } },
      DS: {
        type: 'values',
        valuesDef: [{ value: 'OFF' }, { value: 'ON' }, { value: 'CMD' }, { value: 'DATA' }],
      },
      DF: { valuesDef: [{ value: 170, description: 'Korvel binary altimeter format.' }] },
    },
  });
  expect(entry('download').parametersDef).toMatchObject({
    SA: { type: 'integer', required: true },
    SRC: { access: 'Admin', description: ['Data source.', expect.any(String)] },
  });
  expect(entry('start')).not.toHaveProperty('parametersDef');
});

it('documents a boolean with listed values as a choice', () => {
  expect(entry('fastPressureSettings').parametersDef?.EN).toMatchObject({
    type: 'values',
    valuesDef: [
      { value: 0, description: 'Off' },
      { value: 1, description: 'On' },
    ],
  });
});

it('returns undefined for a type without a table', async () => {
  expect(await commandDocsForType('toString')).toBeUndefined();
});
