/*
 * Turns a table of fields into a flat set of export columns: a recursive walk collects the
 * described rows, and a helper fills in the defaults for each. It uses only the table, so no
 * record is needed.
 */
import { ExportLevel, type ExportColumn } from '../types';
import { rowsOf, type Column, type Fields } from './field';

const ordinaryOrder = 9999;

/**
 * The export columns of a table. The keys are paths with "_" instead of ".". Rows inherit the column details of their
 * group.
 */
export function exportColumns(
  fields: Fields,
  parent = '',
  shared: Column = {},
): Record<string, ExportColumn> {
  const columns: Record<string, ExportColumn> = {};
  for (const [name, field] of rowsOf(fields)) {
    const path = parent + name;
    // A row's own details win. The description is inherited too, so a row without one still gets a
    // column if its group has one.
    const column = { ...shared, ...field.column };
    if (field.members) Object.assign(columns, exportColumns(field.members, `${path}.`, column));
    else if (column.description !== undefined)
      columns[path.replaceAll('.', '_')] = exportColumn(path, column);
  }
  return columns;
}

/**
 * Without a name of its own, `velocity.x` is named `velocityX`.
 */
function exportColumn(path: string, column: Column): ExportColumn {
  const { description = '', unit, precision } = column;
  return {
    complex: column.complex ?? false,
    level: ExportLevel[column.level ?? 'all'],
    order: column.order ?? ordinaryOrder,
    name: column.name ?? path.replace(/\.(.)/g, (_, first: string) => first.toUpperCase()),
    path,
    type: column.type ?? 'Num',
    description: typeof description === 'string' ? [description] : [...description],
    ...(unit !== undefined && { unit }),
    ...(precision !== undefined && { precision }),
  };
}
