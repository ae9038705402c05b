import { rowsOf, type Fields } from './field';
import { failureOf } from './member-failure';
import type { RecordPlace } from './record-place';

export type Values = Record<string, unknown>;

/** A member that has members itself. Each of them is decoded from the record's bytes when it is read. */
export class MemberGroup {
  static readonly template: Values = {};

  readonly #place: RecordPlace;
  readonly #at: number;

  constructor(place: RecordPlace, at: number) {
    this.#place = place;
    this.#at = at;
  }

  static over(fields: Fields): typeof MemberGroup {
    class Group extends MemberGroup {
      static override readonly template = templateOf(fields);
    }
    for (const [name, { read, isColumnOnly }] of rowsOf(fields)) {
      if (isColumnOnly) continue;
      Object.defineProperty(Group.prototype, name, {
        get(this: MemberGroup) {
          try {
            return read(this.#place as never, this.#at);
          } catch (error) {
            throw failureOf(name, error);
          }
        },
      });
    }
    return Group;
  }
}

/** An object with the names of the members that `toObject` returns, without values. */
export function templateOf(fields: Fields): Values {
  const shown = rowsOf(fields).filter(
    ([, { isOmittedFromObject, isColumnOnly }]) => !isOmittedFromObject && !isColumnOnly,
  );
  return Object.fromEntries(shown.map(([name]) => [name, undefined]));
}

/**
 * The source's values for all members of the template, as plain objects and values. The result starts as a copy of the
 * template, because an object whose members are added one by one takes about ten times the memory.
 */
export function snapshot(source: object, template: Values): Values {
  const values = { ...template };
  for (const name in values) values[name] = flattenGetters(source[name as keyof typeof source]);
  return values;
}

/** Replaces each getter of the value by its current result. A value without members is returned unchanged. */
export function flattenGetters(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (value instanceof MemberGroup)
    return snapshot(value, (value.constructor as typeof MemberGroup).template);
  if (Object.getPrototypeOf(value) !== Object.prototype) return value;
  const members = Object.entries(Object.getOwnPropertyDescriptors(value)).filter(
    ([, member]) => member.enumerable,
  );
  if (members.length === 0) return value;
  return Object.fromEntries(
    members.map(([name, { get, value: stored }]) => [name, get ? flattenGetters(get.call(value)) : stored]),
  );
}
