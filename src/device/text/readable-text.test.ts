/*
 * Feeds `ReadableText` with records, damaged records and answers, cut into chunks of different
 * lengths, and compares the text that comes out. The constructor's argument is true for a serial
 * line, where data can begin within a record.
 */
import { describe, expect, it } from 'vitest';
import { buildText } from '../../../tests/instrument/records';
import { frameRecord } from '../../../tests/instrument/records/frame';
import { ReadableText } from './readable-text';

const bytesOf = (text: string) => new TextEncoder().encode(text);
/**
 * Byte 55 in the records below is the digit 7, so one leaked byte would turn this 35 into 735.
 */
const answer = '35\r\nOK\r\n';
/** Records whose data looks like answers, as far as a record can. */
const records = [
  buildText('GETALTI,PL=7'),
  buildText('7\r\n7\r\nOK'),
  frameRecord(0x1b, Uint8Array.of(200, 55)),
  frameRecord(0xb4, Uint8Array.of(0, 0xa5, 10, 55, 13, 10, 55)),
];

const joined = (parts: readonly Uint8Array[]) => Uint8Array.from(parts.flatMap((part) => [...part]));

/**
 * Joins the text found in all chunks. Doesn't call `endRecord`, so text still held back at the end
 * is missing.
 */
function read(text: ReadableText, bytes: Uint8Array, chunkLength: number): string {
  let found = '';
  for (let at = 0; at < bytes.length; at += chunkLength) {
    found += text.read(bytes.slice(at, at + chunkLength));
  }
  return found;
}

const chunkLengths = [1, 2, 3, 7, 16, 1000];

describe('during a measurement', () => {
  it('finds every answer between the records, however the data is divided', () => {
    const framed = '$PKRV,ERROR*6B\r\n';
    // The empty answer puts two records directly next to each other.
    const answers = [answer, '', framed, answer];
    const data = joined(records.flatMap((record, index) => [record, bytesOf(answers[index])]));
    for (const length of chunkLengths) {
      expect(read(new ReadableText(false), data, length)).toBe(answer + framed + answer);
    }
  });

  it('never returns a byte of a damaged record, nor a part of the answer after it', () => {
    const damages = [
      (record: Uint8Array, at: number) => record.map((byte, index) => (index === at ? byte ^ 0x80 : byte)),
      (record: Uint8Array, at: number) => record.filter((_byte, index) => index !== at),
      (record: Uint8Array, at: number) => joined([record.slice(0, at + 1), record.slice(at)]), // repeats a byte
      (record: Uint8Array, at: number) => record.slice(0, Math.max(at, 10)), // seems to extend into the data after it
    ];
    const lines = new Set<string>();
    for (const [index, record] of records.entries()) {
      const next = records[(index + 1) % records.length];
      for (let at = 0; at < record.length; at++) {
        for (const damage of damages) {
          const damaged = damage(record, at);
          // The first answer directly follows the damage and may be lost. The second follows an
          // intact record, so at least its OK must be found.
          const data = joined([next, damaged, bytesOf(answer), next, damaged, next, bytesOf(answer), next]);
          for (const length of chunkLengths) {
            const found = read(new ReadableText(true), data, length);
            expect(found.endsWith('OK\r\n')).toBe(true);
            found.split('\r\n').forEach((line) => lines.add(line));
          }
        }
      }
    }
    // The empty string comes from splitting after the last line end. A line such as 735 from any
    // run would be an additional element.
    expect([...lines].sort()).toEqual(['', '35', 'OK']);
  });

  it('does not return the rest of the record with which the data of a serial line begins', () => {
    for (const record of records) {
      for (let start = 1; start < record.length; start++) {
        const data = joined([record.slice(start), bytesOf(answer), records[0]]);
        for (const length of chunkLengths) {
          // The 35 may be missing, because the rest of a record can run into its line, but not the
          // OK.
          expect(['OK\r\n', answer]).toContain(read(new ReadableText(true), data, length));
        }
      }
    }
  });
});

it('after a truncated record, finds the end of the answer that followed it, and then everything', () => {
  const text = new ReadableText(false);
  // The record lacks its last 200 bytes, so the four bytes of the OK are taken for a part of it
  // until `endRecord` gives it up.
  const truncated = buildText('GETALTI,PL=7\r\n'.repeat(20)).slice(0, -200);
  expect(read(text, joined([records[0], truncated, bytesOf('OK\r\n')]), 16)).toBe('');
  expect(text.endRecord()).toBe('OK\r\n');
  expect(text.read(bytesOf(answer))).toBe(answer);
  expect(text.endRecord()).toBe('');
});

it('on a serial line, returns the text of another device after a while', () => {
  const sentence = '$GPHDT,274.07,T*03\r\n';
  // Each sentence has 20 bytes. The first 205 use up the 4096 bytes that could be the rest of a
  // record, so at most 95 of the 300 are returned.
  const found = read(new ReadableText(true), bytesOf(sentence.repeat(300)), 16);
  // `repeat` rounds a fractional count down, so an incomplete sentence would not match. Empty text
  // would, hence the next check.
  expect(found).toBe(sentence.repeat(found.length / sentence.length));
  expect(found.length).toBeGreaterThan(0);
});

it('without records, returns text immediately, even if its line is not complete', () => {
  const text = new ReadableText(false);
  // The tab makes the second chunk unreadable, so its line is dropped, but the line after it is
  // returned again.
  expect(['login: ', 'a\tb\n', 'c\n'].map((chunk) => text.read(bytesOf(chunk)))).toEqual([
    'login: ',
    '',
    'c\n',
  ]);
});
