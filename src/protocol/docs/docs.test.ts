import { expect, it } from 'vitest';
import { talvaneCommands } from '../talvane';
import { commandDocsForType } from '.';

const docs = (await commandDocsForType('talvane'))!;
const entry = (id: string) => docs.find((doc) => doc.id === id)!;

it('documents every entry of the command table, in its order', () => {
  expect(docs.map(({ id }) => id)).toEqual(Object.keys(talvaneCommands));
  expect(docs.flatMap(({ commands }) => Object.keys(commands))).toHaveLength(125);
});

it('takes from the command table what stands there', () => {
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

it('makes a choice of a truth value whose values the instrument lists', () => {
  expect(entry('fastPressureSettings').parametersDef?.EN).toMatchObject({
    type: 'values',
    valuesDef: [
      { value: 0, description: 'Off' },
      { value: 1, description: 'On' },
    ],
  });
});

it('has nothing for a type without a table', async () => {
  expect(await commandDocsForType('toString')).toBeUndefined();
});
