/** Copies changed values to the options. Returns whether any value was different. Undefined means "no change". */
export function applyChanges<Options extends object>(options: Options, changes: Partial<Options>): boolean {
  let hasChanged = false;
  for (const key of Object.keys(changes) as (keyof Options)[]) {
    const value = changes[key];
    if (value === undefined || isSame(options[key], value)) continue;
    options[key] = value;
    hasChanged = true;
  }
  return hasChanged;
}

/** Returns the defaults, overridden by the given options. Undefined means "use the default". */
export function applyDefaults<Options extends object>(
  defaults: Options,
  given: Partial<Options> = {},
): Options {
  const options = { ...defaults };
  applyChanges(options, given);
  return options;
}

export function isSame(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (!isPlain(a) || !isPlain(b)) return false;
  const keys = Object.keys(a);
  return (
    Array.isArray(a) === Array.isArray(b) &&
    keys.length === Object.keys(b).length &&
    keys.every((key) => key in b && isSame(a[key], b[key]))
  );
}

function isPlain(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}
