import type { ExportColumn } from '../../records';
import type { ConversionConfig } from '../conversion-config';
import { allDecimals } from './digits';
import type { TextWriter } from './text-writer';

export type TextSettings = Pick<ConversionConfig, 'useAllDecimals' | 'delimiter'>;

const usualDecimals = 4;

/** Writes the values of one column as text. A missing value leaves its field empty. */
export class FieldFormat {
  readonly #decimals: number;
  readonly #delimiter: string;
  readonly #delimiterCode: number;
  readonly #isConfigurationText: boolean;

  constructor(
    { name, precision = usualDecimals }: Pick<ExportColumn, 'name' | 'precision'>,
    { useAllDecimals, delimiter }: TextSettings,
  ) {
    this.#decimals = useAllDecimals ? allDecimals : precision;
    this.#delimiter = delimiter;
    this.#delimiterCode = delimiter.charCodeAt(0);
    this.#isConfigurationText = name === 'string';
  }

  /** Writes the delimiter and then the value. */
  write(text: TextWriter, value: unknown): void {
    text.byte(this.#delimiterCode);
    if (typeof value === 'number') text.number(value, this.#decimals);
    else if (value != null) this.#writeText(text, String(value));
  }

  /** Writes the first number of every row, then the second of every row, and so on, each after a delimiter. */
  writeNumbers(text: TextWriter, rows: readonly (readonly number[])[], count: number): void {
    text.numbers(rows, count, this.#decimals, this.#delimiterCode);
  }

  writeDate(text: TextWriter, milliseconds: number, withZ: boolean): void {
    text.byte(this.#delimiterCode);
    text.date(milliseconds, withZ);
  }

  #writeText(text: TextWriter, value: string): void {
    const field = this.#isConfigurationText ? value.replaceAll('\r\n', '|') : value;
    const isBare = !field.startsWith('"') && !field.includes(this.#delimiter) && !/[\r\n]/.test(field);
    text.text(isBare ? field : csvQuote(field));
  }
}

export function csvQuote(field: string): string {
  return `"${field.replaceAll('"', '""')}"`;
}
