export type OldestOf<Columns> = {
  readonly [Member in keyof Columns]: Columns[Member] extends readonly (infer Value)[] ? Value : never;
};

/** Returns the first record of a batch. Each member is decoded only when it is read. */
export function oldestRecord<Columns extends object>(batch: Columns): OldestOf<Columns> {
  return new Proxy(batch, {
    get: (columns, member) => (Reflect.get(columns, member) as unknown[] | undefined)?.[0],
  }) as OldestOf<Columns>;
}
