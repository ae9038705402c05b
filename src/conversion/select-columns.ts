import type { ExportColumn, ExportLevel } from '../records';
import type { RecordKind } from './input/record-kind';

/**
 * Returns the columns for which the current record of `kind` has a value, in the order in which they are written. The
 * following records are written with the same columns.
 */
export function selectExportColumns(
  kind: RecordKind,
  level: ExportLevel,
  valueAt = (path: string) => kind.valueAt(path),
): ExportColumn[] {
  return Object.values(kind.recordClass.exportConfig)
    .filter((column) => column.level >= level && holdsValue(valueAt(column.path)))
    .sort((one, other) => one.order - other.order);
}

function holdsValue(value: unknown): boolean {
  return value != null && !(Array.isArray(value) && value.length === 0);
}

/** Rotation matrices are written element by element and never converted. */
export function isRotationMatrix({ path }: ExportColumn, value: unknown): boolean {
  const rows = value as readonly unknown[][];
  return /matrix/i.test(path) && rows.length === 3 && rows[0].length === 3;
}

/** Returns the name of a member as part of a column name: "lowAmplitude" becomes "LowAmplitude". */
export function capitalized(name: string): string {
  return name.charAt(0).toUpperCase() + name.slice(1);
}
