/** A row of values, as `KValue` takes it. */
export interface CardRow {
  label: string;
  values: readonly unknown[];
  digits?: number;
  unit?: string;
  /** For each value whether it is valid. */
  statusList?: readonly boolean[];
  valueColors?: readonly string[];
  fixedWidth?: '5ch' | '6ch';
  description?: string;
  isColumnHeader?: boolean;
  hashLongValues?: boolean;
}

export interface CardSection {
  /** An empty title is a line. */
  title?: string;
  rows?: readonly CardRow[];
  /** Follow in advanced mode. */
  advancedRows?: readonly CardRow[];
}

type Look = Omit<CardRow, 'label' | 'values' | 'digits' | 'unit'>;

export function row(label: string, value: unknown, digits?: number, unit?: string, look?: Look): CardRow {
  return { label, values: Array.isArray(value) ? value : [value], digits, unit, ...look };
}

/** A value without digits or unit: a flag, a text. */
export function plainRow(label: string, value: unknown, look?: Look): CardRow {
  return row(label, value, undefined, undefined, look);
}

export function columnHeader(names: readonly string[], label = '', look?: Look): CardRow {
  return { label, values: names, isColumnHeader: true, ...look };
}

/** The rows of a record that was damaged on its way: nothing in it is valid, its own marks of validity included. */
export function withoutValidity(sections: readonly CardSection[]): CardSection[] {
  const invalid = (row: CardRow): CardRow => ({
    ...row,
    statusList: row.statusList?.map(() => false),
    values: /\bvalid$/i.test(row.label) ? row.values.map(() => false) : row.values,
  });
  return sections.map(({ title, rows, advancedRows }) => ({
    title,
    rows: rows?.map(invalid),
    advancedRows: advancedRows?.map(invalid),
  }));
}

export const beamNames = ['B1', 'B2', 'B3'];
export const axisNames = ['X', 'Y', 'Z'];
export const xyz = ({ x, y, z }: { x: number; y: number; z: number }) => [x, y, z];

/** A text that is shown however long it is. */
export const wholeText = { hashLongValues: false } as const;

/** Of one card's three-value rows: their columns stand in line. */
export const columns5 = { fixedWidth: '5ch' } as const;
export const columns6 = { fixedWidth: '6ch' } as const;
