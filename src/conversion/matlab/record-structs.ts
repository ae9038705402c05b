import type { SensorConfigTree } from '../../records';
import type { ConversionConfig } from '../conversion-config';
import type { RecordKind } from '../input/record-kind';
import type { MatVariable } from './mat-file';
import { camelCase } from './names';
import { RecordStruct } from './record-struct';

/** Collects a struct for each record id, and for each echo of the raw echosounder. */
export class RecordStructs {
  readonly #structs = new Map<number, RecordStruct>();
  readonly #cfg: ConversionConfig;
  readonly #sensorConfig: SensorConfigTree;

  constructor(cfg: ConversionConfig, sensorConfig: SensorConfigTree) {
    this.#cfg = cfg;
    this.#sensorConfig = sensorConfig;
  }

  add(kind: RecordKind, id: number, idx: number): void {
    const echo = echoOf(id, kind.record);
    const key = id + 256 * echo;
    let struct = this.#structs.get(key);
    if (!struct) {
      const label = kind.record.label + (echo > 0 ? echo : '');
      struct = new RecordStruct(id, label, kind, { ...this.#cfg, sensorConfig: this.#sensorConfig });
      this.#structs.set(key, struct);
    }
    struct.add(kind, idx);
  }

  /**
   * Returns all structs with values, then all structs with units. If two have the same name, the name of the second
   * also contains its id.
   */
  finish(): MatVariable[] {
    const names = new Set<string>();
    const named = Array.from(this.#structs.values(), (struct) => {
      const label = struct.label.replaceAll(/[()]/g, '');
      const name = camelCase(`data ${label}`, { keepsCapitals: true }).slice('data'.length);
      const suffix = names.has(name) ? `_${struct.id}` : '';
      names.add(name);
      return { struct, name: name + suffix };
    });
    return [
      ...named.map(({ struct, name }) => ({ name: `data${name}`, fields: struct.values() })),
      ...named.map(({ struct, name }) => ({ name: `units${name}`, fields: struct.units() })),
    ];
  }
}

/** Number of the echo, counted from 1. Records of other sensors have 0. */
function echoOf(id: number, record: object): number {
  if (id !== 35 && id !== 36) return 0;
  const { status } = record as { readonly status?: { readonly echoIndex: number } };
  return status ? status.echoIndex + 1 : 0;
}
