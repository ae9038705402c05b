export type OldestOf<Columns> = {
  readonly [Member in keyof Columns]: Columns[Member] extends readonly (infer Value)[] ? Value : never;
};

/** The first record of a batch. A member is decoded when it is read. */
export function oldestRecord<Columns extends object>(batch: Columns): OldestOf<Columns> {
  return new Proxy(batch, {
    get: (columns, member) => (Reflect.get(columns, member) as unknown[] | undefined)?.[0],
  }) as OldestOf<Columns>;
}
