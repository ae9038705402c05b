import { parse } from 'csv-parse/sync';
import { read as readMat } from 'mat-for-js';
import { convert, defaultConversionConfig, type ConversionConfig } from '../../src/conversion';
import { ExportLevel, type ExportColumn, type RecordClass, type SensorConfigTree } from '../../src/records';
import { memoryOutput } from '../conversion/memory-output';
import { memberAt } from './column-check';

/** Converts one record to CSV and MATLAB in full detail. Gives the values that only the record or only the file has. */
export async function wronglyConverted(recordClass: RecordClass, bytes: Uint8Array): Promise<string[]> {
  const record = new recordClass(bytes);
  const columns = Object.values(recordClass.exportConfig).filter(({ level }) => level >= ExportLevel.all);
  const singles = new Set(columns.filter(isSingle).map(({ name }) => name.slice(0, longestName)));
  /** Fields of lists and matrices have names of their own. */
  const named = (name: string, values: readonly string[]) => {
    const known = name.slice(0, longestName);
    return values.map((value) => (singles.has(known) ? `${known} ${value}` : value));
  };
  const valuesBy = (textsOf: (value: unknown, column: ExportColumn) => string[]) =>
    columns.flatMap((column) => named(column.name, textsOf(memberAt(record, column.path), column)));

  const { data } = readMat(await (await converted('Matlab', bytes)).arrayBuffer());
  const [{ idx: _, ...fields }] = Object.values(data);
  const series = Object.entries(fields).flatMap(([name, values]) => named(name, numbersIn(values)));
  const wrong = difference(valuesBy(storedNumbers), series);
  // Complex samples are not for text.
  if (columns.some(({ complex }) => complex)) return wrong;

  const { idx: __, ...line } = await csvLineOf(bytes);
  const written = Object.entries(line).flatMap(([name, value]) =>
    named(name, [value.replace(/(?<=\d)Z$/, '')]),
  );
  return [...wrong, ...difference(valuesBy(writtenTexts), written)];
}

/** The line that a record makes in a CSV file in full detail, by column name. */
export async function csvLineOf(
  record: Uint8Array,
  cfg?: Partial<ConversionConfig>,
  sensorConfig?: Partial<SensorConfigTree>,
): Promise<Record<string, string>> {
  const text = await (await converted('CSV', record, cfg, sensorConfig)).text();
  return (parse(text, { delimiter: ';', columns: true }) as Record<string, string>[])[0];
}

/** Of a field in a MAT-file. */
const longestName = 63;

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

/** MAT-files hold numbers and flags, and dates as days. */
function storedNumbers(value: unknown, { type }: ExportColumn): string[] {
  if (value instanceof Date) return numbersIn(value.getTime() / 86_400_000 + 719_529);
  return type === 'Num' && Array.isArray(value) ? [] : numbersIn(value);
}

/** With the digits that every file has room for. */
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

/** What only one of the lists has, however often the other has the like. */
function difference(some: readonly string[], others: readonly string[]): string[] {
  const rest = [...others];
  const missing = some.filter((one) => {
    const index = rest.indexOf(one);
    if (index >= 0) rest.splice(index, 1);
    return index < 0;
  });
  return [...missing.map((one) => `not in the file: ${one}`), ...rest.map((one) => `in the file: ${one}`)];
}
