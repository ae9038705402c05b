/*
 * Flattens the tree of settings into a struct, with one array for each setting. `settingsIn` walks
 * the tree and yields dotted paths, which become the field names.
 */
import type { SensorConfigTree } from '../../records';
import type { MatArray, MatVariable } from './mat-file';
import { camelCase } from './names';
import { Series } from './series';
import { toMatText } from './mat-text';

/**
 * Returns the instrument's configuration with a field for each setting, or undefined if the recording contains none.
 */
export function configStruct(config: SensorConfigTree): MatVariable | undefined {
  if (config.ID.SN === 0) return undefined;
  // If two paths give the same field name, the later value replaces the earlier one, so names stay
  // unique.
  const fields = new Map<string, MatArray>();
  for (const [path, value] of settingsIn(config)) {
    fields.set(camelCase(path), typeof value === 'number' ? numberArray(value) : toMatText(String(value)));
  }
  return { name: 'config', fields: Array.from(fields, ([name, array]) => ({ name, array })) };
}

function* settingsIn(tree: object, parent = ''): Generator<[path: string, value: unknown]> {
  for (const [key, value] of Object.entries(tree)) {
    // Arrays are walked too, with their indexes in the path. Null is yielded and ends up as the
    // text "null".
    if (typeof value === 'object' && value !== null) yield* settingsIn(value, `${parent}${key}.`);
    else yield [parent + key, value];
  }
}

function numberArray(value: number): MatArray {
  const series = new Series('', 1);
  series.add(value);
  return series.finish();
}
