import { expect, test } from 'vitest';
import { piecesOf } from './json-fields';

test('a long list is divided into pieces, with every value at its index', () => {
  const list = Float64Array.from({ length: 123_456 }, (_, index) => index / 2);
  const pieces = piecesOf(list)!;
  expect(pieces.map(([name]) => name).slice(-2)).toEqual(['110000 … 119999', '120000 … 123455']);
  const inner = piecesOf(pieces.at(-1)![1])!;
  expect(inner).toHaveLength(35);
  expect(piecesOf(inner.at(-1)![1])!.at(-1)).toEqual(['123455', 61_727.5]);
});

test('short lists and objects show their values', () => {
  expect(piecesOf([7, 'b'])).toEqual([
    ['0', 7],
    ['1', 'b'],
  ]);
  expect(piecesOf({ a: null })).toEqual([['a', null]]);
  expect(piecesOf(new Float32Array(0))).toEqual([]);
  expect([piecesOf(5), piecesOf(null), piecesOf('text')]).toEqual([undefined, undefined, undefined]);
});
