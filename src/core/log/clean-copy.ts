import { toRaw } from 'vue';
import { errorCauseText } from './error-cause-text';
import { maskSecrets } from '../secrets/mask-secrets';
import { SECRET_MASK } from '../secrets/secret-mask';

/** Returns the error itself or, if its text or its cause contains a secret, a masked copy. */
export function withoutSecrets(error: Error): Error {
  const message = maskSecrets(error.message);
  const cause = errorCauseText(error);
  if (message === error.message && maskSecrets(cause) === cause) return error;
  const copy = new Error(message, { cause: maskSecrets(cause) });
  copy.name = error.name;
  copy.stack = error.stack && maskSecrets(error.stack.replaceAll(error.message, () => message));
  return copy;
}

/**
 * Returns a plain copy that the log database and telemetry accept. Reactive objects are unwrapped, secrets masked and
 * undefined fields left out. Values that cannot be copied are replaced by their text.
 */
export function cleanCopy(value: unknown, within: readonly object[] = []): unknown {
  if (typeof value === 'string') return maskSecrets(value);
  if (typeof value === 'function' || typeof value === 'symbol') return String(value);
  if (typeof value !== 'object' || value === null) return value;

  const raw: object = toRaw(value);
  if (raw instanceof Error) return withoutSecrets(raw);
  if (within.includes(raw)) return String(raw); // a circular reference
  const path = [...within, raw];
  if (Array.isArray(raw)) return raw.map((item) => cleanCopy(item, path));
  if (!isRecord(raw)) return cloneOrText(raw);
  return Object.fromEntries(
    Object.entries(raw)
      .filter(([, field]) => field !== undefined)
      .map(([key, field]) => [key, isPassword(key, field) ? SECRET_MASK : cleanCopy(field, path)]),
  );
}

const isPassword = (key: string, field: unknown): boolean =>
  /password/i.test(key) && typeof field === 'string' && field !== '';

function isRecord(value: object): boolean {
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === null || prototype === Object.prototype;
}

function cloneOrText(value: object): unknown {
  try {
    return structuredClone(value);
  } catch {
    return String(value);
  }
}
