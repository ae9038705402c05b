export type NewestOf<Columns> = {
  readonly [Member in keyof Columns]: Columns[Member] extends readonly (infer Value)[] ? Value : never;
};

/**
 * Returns the last record of a batch: the first batch of a reopened page begins with records that are minutes old. Each
 * member is decoded only when it is read.
 */
export function newestRecord<Columns extends object>(batch: Columns): NewestOf<Columns> {
  return new Proxy(batch, {
    get: (columns, member) => (Reflect.get(columns, member) as unknown[] | undefined)?.at(-1),
  }) as NewestOf<Columns>;
}
