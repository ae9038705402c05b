import { cachedGetter } from './cached-getter';
import type { AnyField } from './layout/field';
import { failureOf } from './layout/member-failure';
import type { RecordPlace } from './layout/record-place';

const rows = new WeakMap<() => unknown, AnyField>();

/** Adds the member that a row of the table describes to a record class. */
export function defineMember(recordClass: { readonly prototype: object }, name: string, row: AnyField): void {
  const { prototype } = recordClass;
  Object.defineProperty(prototype, name, {
    configurable: true,
    get(this: { readonly className: string; readonly _place: RecordPlace<never> }) {
      const place = this._place;
      try {
        return row.read(place, place.start);
      } catch (error) {
        throw failureOf(`${this.className}.${name}`, error);
      }
    },
  });
  if (row.cached) cachedGetter(recordClass, name);
  rows.set(getterOf(prototype, name)!, row);
}

/** The row that describes a member. Returns undefined if the class has no such member. */
export function rowOfMember(prototype: object, name: string): AnyField | undefined {
  const getter = getterOf(prototype, name);
  if (!getter) return undefined;
  const row = rows.get(getter);
  if (!row) throw new Error(`${name} is written by hand, so it cannot be read as a column`);
  return row;
}

function getterOf(prototype: object | null, name: string): (() => unknown) | undefined {
  if (!prototype) return undefined;
  return (
    Object.getOwnPropertyDescriptor(prototype, name)?.get ?? getterOf(Object.getPrototypeOf(prototype), name)
  );
}
