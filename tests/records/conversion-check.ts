import { parse } from 'csv-parse/sync';
import { read as readMat } from 'mat-for-js';
import { convert, defaultConversionConfig, type ConversionConfig } from '../../src/conversion';
import { ExportLevel, type ExportColumn, type RecordClass, type SensorConfigTree } from '../../src/records';
import { memoryOutput } from '../conversion/memory-output';
import { memberAt } from './column-check';

/**
 * Converts one record to CSV and MATLAB in full detail. Returns the values that only the record or only the file
 * contains.
 */
export async function wronglyConverted(recordClass: RecordClass, bytes: Uint8Array): Promise<string[]> {
  const record = new recordClass(bytes);
  const columns = Object.values(recordClass.exportConfig).filter(({ level }) => level >= ExportLevel.all);
  const singles = new Set(columns.filter(isSingle).map(({ name }) => name.slice(0, maxNameLength)));
  /** Adds the column's name to single values. The fields of lists and matrices have other names than their column. */
  const named = (name: string, values: readonly string[]) => {
    const known = name.slice(0, maxNameLength);
    return values.map((value) => (singles.has(known) ? `${known} ${value}` : value));
  };
  const valuesBy = (textsOf: (value: unknown, column: ExportColumn) => string[]) =>
    columns.flatMap((column) => named(column.name, textsOf(memberAt(record, column.path), column)));

  const { data } = readMat(await (await converted('Matlab', bytes)).arrayBuffer());
  const [{ idx: _, ...fields }] = Object.values(data);
  const series = Object.entries(fields).flatMap(([name, values]) => named(name, numbersIn(values)));
  const wrong = difference(valuesBy(storedNumbers), series);
  // Text files contain no complex samples.
  if (columns.some(({ complex }) => complex)) return wrong;

  const { idx: __, ...line } = await csvLineOf(bytes);
  const written = Object.entries(line).flatMap(([name, value]) =>
    named(name, [value.replace(/(?<=\d)Z$/, '')]),
  );
  return [...wrong, ...difference(valuesBy(writtenTexts), written)];
}

/** The values of a record's line in a CSV file in full detail, by column name. */
export async function csvLineOf(
  record: Uint8Array,
  cfg?: Partial<ConversionConfig>,
  sensorConfig?: Partial<SensorConfigTree>,
): Promise<Record<string, string>> {
  const text = await (await converted('CSV', record, cfg, sensorConfig)).text();
  return (parse(text, { delimiter: ';', columns: true }) as Record<string, string>[])[0];
}

/** Maximum length of a field's name in a MAT-file. */
const maxNameLength = 63;

const isSingle = ({ type, path }: ExportColumn) =>
  ['Num', 'Bit', 'Text'].includes(type) || path === 'dateTime';

async function converted(
  outputFormat: ConversionConfig['outputFormat'],
  record: Uint8Array,
  cfg: Partial<ConversionConfig> = {},
  sensorConfig: Partial<SensorConfigTree> = {},
): Promise<Blob> {
  const { output, written } = memoryOutput();
  await convert({
    files: [new Blob([Uint8Array.from(record)])],
    cfg: { ...defaultConversionConfig, outputFormat, level: ExportLevel.all, useAllDecimals: true, ...cfg },
    sensorConfig: { ID: {}, GETCLOCKSTR: {}, ...sensorConfig } as SensorConfigTree,
    output,
    idsOfDifferentLength: [],
  });
  return new Blob([written()!]);
}

/** MAT-files contain numbers and flags, and dates as numbers of days. */
function storedNumbers(value: unknown, { type }: ExportColumn): string[] {
  if (value instanceof Date) return numbersIn(value.getTime() / 86_400_000 + 719_529);
  return type === 'Num' && Array.isArray(value) ? [] : numbersIn(value);
}

/** The numbers with single precision, which all files can store. */
function numbersIn(value: unknown): string[] {
  if (typeof value === 'number' || typeof value === 'boolean') {
    return [Number.isFinite(Number(value)) ? String(Math.fround(Number(value))) : 'NaN'];
  }
  return typeof value === 'object' ? Object.values(value!).flatMap(numbersIn) : [];
}

function writtenTexts(value: unknown, { type }: ExportColumn): string[] {
  if (value === undefined) return [];
  if (value instanceof Date) return [value.toISOString().slice(0, -1)];
  if (typeof value === 'number') return [Number.isFinite(value) ? String(value) : ''];
  if (typeof value !== 'object') return [String(value)];
  if (type === 'Num') return [String(value)];
  return Object.values(value!).flatMap((one) => writtenTexts(one, { type: 'Matrix' } as ExportColumn));
}

/** The elements that only one of the lists contains. Equal elements count separately. */
function difference(some: readonly string[], others: readonly string[]): string[] {
  const rest = [...others];
  const missing = some.filter((one) => {
    const index = rest.indexOf(one);
    if (index >= 0) rest.splice(index, 1);
    return index < 0;
  });
  return [...missing.map((one) => `not in the file: ${one}`), ...rest.map((one) => `in the file: ${one}`)];
}
