/** A row of values in the form that `KValue` accepts. */
export interface CardRow {
  label: string;
  values: readonly unknown[];
  digits?: number;
  unit?: string;
  /** Whether each value is valid. */
  statusList?: readonly boolean[];
  valueColors?: readonly string[];
  fixedWidth?: '5ch' | '6ch';
  description?: string;
  isColumnHeader?: boolean;
  hashLongValues?: boolean;
}

export interface CardSection {
  /** An empty title draws a dividing line. */
  title?: string;
  rows?: readonly CardRow[];
  /** Additional rows in advanced mode. */
  advancedRows?: readonly CardRow[];
}

type Format = Omit<CardRow, 'label' | 'values'>;
type Look = Omit<Format, 'digits' | 'unit'>;

export function row(label: string, value: unknown, format?: Format): CardRow {
  return { label, values: Array.isArray(value) ? value : [value], ...format };
}

/** A row for a flag or a text, which has neither decimals nor a unit. */
export function plainRow(label: string, value: unknown, look?: Look): CardRow {
  return row(label, value, look);
}

export function columnHeader(names: readonly string[], label = '', look?: Look): CardRow {
  return { label, values: names, isColumnHeader: true, ...look };
}

/** The rows of a damaged record. Its validity flags are removed, since they can be damaged too. */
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

/** Shows a text of any length, in place of "####". */
export const withoutLengthLimit = { hashLongValues: false } as const;

/** Aligns the columns of all rows with three values in one card. */
export const width5ch = { fixedWidth: '5ch' } as const;
export const width6ch = { fixedWidth: '6ch' } as const;
