import { toRaw } from 'vue';
import { errorCauseText } from './error-cause-text';
import { maskSecrets } from '../secrets/mask-secrets';
import { SECRET_MASK } from '../secrets/secret-mask';

/** The error itself, or a copy of it without the secret that its text or its cause holds. */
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
 * A plain copy that the log database and telemetry can take: observable objects unwrapped, secrets
 * masked, absent fields left out, and whatever cannot be copied as its text.
 */
export function cleanCopy(value: unknown, within: readonly object[] = []): unknown {
  if (typeof value === 'string') return maskSecrets(value);
  if (typeof value === 'function' || typeof value === 'symbol') return String(value);
  if (typeof value !== 'object' || value === null) return value;

  const raw: object = toRaw(value);
  if (raw instanceof Error) return withoutSecrets(raw);
  if (within.includes(raw)) return String(raw); // a circle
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
