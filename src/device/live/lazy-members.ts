import { toRaw } from 'vue';

/**
 * Creates objects whose members are calculated from the source when they are first read. Thousands of
 * records arrive each second, and a screen only reads a few members of a few records.
 */
export function createLazyMembers<Source>(
  names: readonly string[],
  valueOf: (source: Source, name: string) => unknown,
): (source: Source) => object {
  const sources = new WeakMap<object, Source>();
  const descriptors = names.map((name): [string, PropertyDescriptor] => [
    name,
    {
      enumerable: true,
      configurable: true,
      get(this: object) {
        const members = toRaw(this);
        const value = valueOf(sources.get(members)!, name);
        Object.defineProperty(members, name, { value });
        return value;
      },
    },
  ]);
  const shared = Object.fromEntries(descriptors);
  return (source) => {
    const members = Object.defineProperties({}, shared);
    sources.set(members, source);
    return members;
  };
}
