import type { ExportColumn, ExportLevel } from '../records';
import type { RecordKind } from './input/record-kind';

/**
 * The columns for which the record at which the kind stands has a value, in the order in which they are written.
 * The records that follow are written with the same columns.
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

/** Rotation matrices stay as they are, element by element. */
export function isRotationMatrix({ path }: ExportColumn, value: unknown): boolean {
  const rows = value as readonly unknown[][];
  return /matrix/i.test(path) && rows.length === 3 && rows[0].length === 3;
}

/** What a row of flags or other members is called: "lowAmplitude" becomes "LowAmplitude". */
export function capitalized(name: string): string {
  return name.charAt(0).toUpperCase() + name.slice(1);
}
