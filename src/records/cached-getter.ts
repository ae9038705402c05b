/** Set on an object that shows one record after another: its getters keep nothing. */
export const isMoving = Symbol('is moving');

/**
 * Makes the objects of a class compute a getter's value once and keep it.
 * An absent value is not kept, nor is a failure.
 */
export function cachedGetter(recordClass: { readonly prototype: object }, name: string): void {
  const getter = Object.getOwnPropertyDescriptor(recordClass.prototype, name)?.get;
  if (!getter) throw new Error(`Property ${name} does not have a getter.`);
  const slot = Symbol(name);
  Object.defineProperty(recordClass.prototype, name, {
    configurable: true,
    get(this: Record<symbol, unknown>) {
      return this[isMoving] ? getter.call(this) : (this[slot] ??= getter.call(this));
    },
  });
}
