/*
 * Checks how a recorded turn travels to the engine as JSON and comes back as a result, and what
 * calibrateCompass reports when the engine refuses its input.
 */
import { expect, test } from 'vitest';
import { calibrateCompass, jsonOf } from './calibrate-compass';
import { configured, recordTurn } from './turn.test-support';

test('passes typed arrays to the engine as lists, and returns its long lists as typed arrays', async () => {
  const inData = recordTurn({ hardIron: [0.1, 0, 0] });
  const { outData, failures } = await calibrateCompass({ inData, config: configured() });
  expect(failures).toEqual([]);
  // Lists of at least 100 numbers come back as Float64Array; status and hi are shorter and stay
  // plain lists.
  expect(outData!.magcalX).toBeInstanceOf(Float64Array);
  expect(outData!.stats2D.norm).toHaveLength(outData!.calTime.length);
  expect([outData!.status, outData!.hi]).toEqual([[0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0], expect.any(Array)]);
  const saved = JSON.parse(jsonOf(outData));
  expect(saved.magcalX).toEqual([...(outData!.magcalX as Float64Array)]);
  expect(saved.info).toEqual(outData!.info);
});

test('reports each step that fails, and tries the others anyway', async () => {
  const { outData, failures } = await calibrateCompass({ inData: {} as never, config: {} as never });
  // The engine then returns an empty list, which can be parsed, so the fourth step does not fail.
  expect(outData).toBeUndefined();
  expect(failures.map(({ notice }) => notice)).toEqual([
    'Error setting calibration in data',
    'Error setting config data',
    'Error running calibration',
  ]);
});
