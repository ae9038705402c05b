type Fields = [name: string, value: unknown][];

const MAX_FIELDS = 100;

/** A part of a long list. */
class Piece {
  constructor(
    readonly list: ArrayLike<unknown>,
    readonly start: number,
    readonly end: number,
  ) {}
}

/** Returns the entries below a value in a tree, or undefined if the value has no inner values. */
export function fieldsOf(value: unknown): Fields | undefined {
  const isLeaf = typeof value !== 'object' || !value || value instanceof Date || value instanceof Error;
  return isLeaf ? undefined : Object.entries(value);
}

/** Like `fieldsOf`, but with at most `MAX_FIELDS` entries: a long list is divided into pieces, at several levels. */
export function piecesOf(value: unknown): Fields | undefined {
  const isList = Array.isArray(value) || (ArrayBuffer.isView(value) && 'length' in value);
  const list = isList ? (value as ArrayLike<unknown>) : undefined;
  const piece = value instanceof Piece ? value : list && new Piece(list, 0, list.length);
  if (!piece) return fieldsOf(value);
  const { start, end } = piece;
  let size = 1;
  while ((end - start) / size > MAX_FIELDS) size *= MAX_FIELDS;
  return Array.from({ length: Math.ceil((end - start) / size) }, (_, index) => {
    const from = start + index * size;
    const to = Math.min(from + size, end);
    return size === 1
      ? [String(from), piece.list[from]]
      : [`${from} … ${to - 1}`, new Piece(piece.list, from, to)];
  });
}
