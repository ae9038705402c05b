import type { CommandType } from '../../../protocol';
import type { ParameterDoc } from '../../../protocol/docs';

/** Commands that take values. */
export const takesValues = (type: CommandType): boolean => ['SETSPECIFIED', 'LIST', 'STREAM'].includes(type);

/** Commands that take the names of the values to read. */
export const asksForValues = (type: CommandType): boolean =>
  ['GETSPECIFIED', 'GETSPECIFIEDLIMIT'].includes(type);

function defaultNumber({ limit }: ParameterDoc): number {
  const { min, max } = limit?.ranges?.[0] ?? {};
  const isNumber = (value: unknown): value is number => typeof value === 'number';
  return [min, max, limit?.values?.[0]].find(isNumber) ?? 0;
}

/** What the editor of a command that takes values starts with; nothing for what may be left out. */
export function startValue(parameter: ParameterDoc): unknown {
  const { type, required, valuesDef } = parameter;
  if (type === 'static' && valuesDef) return valuesDef[0]?.value;
  if (!required) return undefined;
  switch (type) {
    case 'integer':
    case 'float':
      return defaultNumber(parameter);
    case 'boolean':
    case 'void':
      return 'yes';
    case 'Date':
      return new Date();
    case 'string':
      return '';
    default:
      return valuesDef?.[0]?.value;
  }
}

/** What an editor reports, as the protocol takes it; nothing for what is to be left out of the command. */
export function heldValue({ type, required }: ParameterDoc, value: unknown): unknown {
  if (value === undefined || value === null) return undefined;
  switch (type) {
    case 'string':
      return value === '' && !required ? undefined : value;
    case 'integer':
    case 'float':
      return value === '' ? undefined : Number(value); // an emptied field is no zero
    case 'boolean':
      return Boolean(value);
    case 'void':
      return value === 'yes' ? value : undefined;
    case 'Date':
      return typeof value === 'boolean' ? undefined : new Date(value as string | number | Date);
    default:
      return value;
  }
}
