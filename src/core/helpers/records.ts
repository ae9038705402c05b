/** Copies the values of all fields that both objects have from the source to the target. */
export function assignKnownKeys<T extends object>(target: T, source: Partial<T>): T {
  for (const key of Object.keys(target) as (keyof T)[]) {
    if (Object.hasOwn(source, key)) target[key] = source[key] as T[keyof T];
  }
  return target;
}
