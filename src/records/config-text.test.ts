/*
 * Runs `parseConfigText` on short texts, then checks the row names from `coordinateAxisLabels`.
 * The helper `parsed` puts an ID line first, because without a known beginning the parser returns
 * undefined.
 */
import { describe, expect, it } from 'vitest';
import { coordinateAxisLabels, parseConfigText } from '.';

/** The entry that is read from a command's line. */
const parsed = (...lines: string[]) => parseConfigText(['ID,STR=Demo,SN=1234', ...lines].join('\r\n'));

describe('parseConfigText', () => {
  it('reads identity and clock, quoted or not', () => {
    const tree = { ID: { STR: 'Demo', SN: 1234 }, GETCLOCKSTR: { TIME: '2024-05-06 07:08:09' } };
    expect(parsed('GETCLOCKSTR,TIME=2024-05-06 07:08:09')).toEqual(tree);
    expect(parseConfigText('\nID,STR="Demo",SN=1234\nGETCLOCKSTR,TIME="2024-05-06 07:08:09"')).toEqual(tree);
    expect(parsed()?.GETCLOCKSTR).toEqual({ TIME: '' });
  });

  // At most one non-word character may precede ID, so two spaces fail; a bare ID needs something
  // after it.
  it.each([
    ['$KVLNAV,1,2', undefined],
    ['  ID,SN=5', undefined],
    ['ID', undefined],
  ])('returns undefined for %j', (text, tree) => {
    expect(parseConfigText(text)).toBe(tree);
  });

  // An empty value becomes 0 because `Number('')` is 0; `0x10` isn't decimal notation, so it stays
  // text.
  it.each([
    ['X,K=', { K: 0 }],
    ['X,K=""', { K: 0 }],
    ['X,K=-1.5e3', { K: -1500 }],
    ['X,K=0x10', { K: '0x10' }],
    ['X,K= abc ', { K: ' abc ' }],
    ['X,K=a=b', { K: 'a' }],
    ['X,K=1,K=2', { K: 2 }],
    ['X,NAME="Vessel, port = left",SN=5', { NAME: 'Vessel, port = left', SN: 5 }],
    ['X,NAME="open,SN=5', { NAME: 'open', SN: 5 }],
    ['X,loose,SN=5', { SN: 5 }],
  ])('reads %s', (line, entry) => {
    expect(parsed(line)?.X).toEqual(entry);
  });

  it('makes a list of commands that are repeated or have "LIST" in their name', () => {
    // The second ID line replaces the first, so SN is gone; `OK` has no comma and `lower` no
    // capitals, so both are skipped.
    const tree = parsed('GETPLAN,A=1', 'GETPLAN,A=2', 'LISTFILES,C=1', 'ID,STR=Other', 'OK', 'lower,case=1');
    expect(tree).toEqual({
      ID: { STR: 'Other' },
      GETCLOCKSTR: { TIME: '' },
      GETPLAN: [{ A: 1 }, { A: 2 }],
      LISTFILES: [{ C: 1 }],
    });
  });

  it('accepts names of built-in members as keys', () => {
    const entry = parsed('X,__proto__=1,constructor=2')?.X;
    // Compared as pairs, since `__proto__: 1` in an object literal would not create a key.
    expect(Object.entries(entry ?? {})).toEqual([
      ['__proto__', 1],
      ['constructor', 2],
    ]);
  });
});

describe('coordinateAxisLabels', () => {
  // Id 30 gives one label whatever the count; 192 has no XYZ names and falls back to the unknown
  // ones.
  it.each([
    [193, 'NED', 3, ['North', 'East', 'Down']],
    [192, 'XYZ', 3, ['Unknown1', 'Unknown2', 'Unknown3']],
    [22, 'BEAM', 3, ['Beam1', 'Beam2', 'Beam3']],
    [22, 'ENU', 4, ['East', 'North', 'Up', 'Up2']],
    [30, 'BEAM', 4, ['CentralBeam']],
    [99, 'ENU', 2, ['Unknown1', 'Unknown2']],
    [85, 'XYZ', undefined, ['X', 'Y', 'Z', 'Z2']],
  ])('of id %i in %s', (id, system, count, labels) => {
    expect(coordinateAxisLabels(id, system, count)).toEqual(labels);
  });
});
