import { BoundedNumber } from '../../../app';
import type { ParameterDoc } from '../../../protocol/docs';

type FieldRule = (entry: string | number | null | undefined) => true | string;

/** No limit has more decimals. */
const MAX_DECIMALS = 12;

const isAllowedText: FieldRule = (text) =>
  // eslint-disable-next-line no-control-regex
  !/["\x00-\x1f\x7f]/.test(String(text ?? '')) || 'Quotation marks and control characters are not allowed';

/** Returns the rules for the field of a number or a text. They refuse what the protocol refuses. */
export function fieldRules({ type, limit, required }: ParameterDoc): FieldRule[] {
  if (type === 'string') return [isAllowedText];
  const { min, max } = (limit?.ranges?.[0] ?? {}) as { min?: number; max?: number };
  const stray = limit?.values?.[0] as number | undefined;
  const { rules } = new BoundedNumber({ min, max, stray, decimals: MAX_DECIMALS });
  return rules.map((accepts) => (entry) => (entry === null && !required) || accepts(entry));
}
