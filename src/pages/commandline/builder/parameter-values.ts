import type { CommandType } from '../../../protocol';
import type { ParameterDoc } from '../../../protocol/docs';

/** Whether a command has values as arguments. */
export const takesValues = (type: CommandType): boolean => ['SETSPECIFIED', 'LIST', 'STREAM'].includes(type);

/** Whether a command has the names of the values to read as arguments. */
export const asksForValues = (type: CommandType): boolean =>
  ['GETSPECIFIED', 'GETSPECIFIEDLIMIT'].includes(type);

function defaultNumber({ limit }: ParameterDoc): number {
  const { min, max } = limit?.ranges?.[0] ?? {};
  const isNumber = (value: unknown): value is number => typeof value === 'number';
  return [min, max, limit?.values?.[0]].find(isNumber) ?? 0;
}

/** Returns the initial value of a parameter's editor; undefined for an optional parameter. */
export function initialValue(parameter: ParameterDoc): unknown {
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

/** Converts the editor's value for the protocol. Returns undefined if the parameter is not part of the command. */
export function toProtocolValue({ type, required }: ParameterDoc, value: unknown): unknown {
  if (value === undefined || value === null) return undefined;
  switch (type) {
    case 'string':
      return value === '' && !required ? undefined : value;
    case 'integer':
    case 'float':
      return value === '' ? undefined : Number(value); // an empty field must not become 0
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
