/**
 * True on an object that shows one record after another: its getters keep a value until it moves to the next record.
 */
export const isReusedForRecords = Symbol('is moving');

/**
 * Makes the objects of a class compute a getter's value once and keep it. If the value is undefined or the getter
 * fails, the next read computes it again.
 */
export function cachedGetter(recordClass: { readonly prototype: object }, name: string): void {
  const getter = Object.getOwnPropertyDescriptor(recordClass.prototype, name)?.get;
  if (!getter) throw new Error(`Property ${name} does not have a getter.`);
  const slot = Symbol(name);
  let lastStamp = 0;
  let lastValue: unknown;
  Object.defineProperty(recordClass.prototype, name, {
    configurable: true,
    get(this: Record<symbol, unknown> & { readonly _place: { readonly stamp: number } }) {
      if (!this[isReusedForRecords]) return (this[slot] ??= getter.call(this));
      const { stamp } = this._place;
      if (stamp !== lastStamp) {
        lastValue = getter.call(this);
        lastStamp = stamp;
      }
      return lastValue;
    },
  });
}
