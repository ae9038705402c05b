import type { StreamingMode } from '../types';

/** What a command line has the instrument do, once it is accepted. */
export type Order = { readonly starts: StreamingMode } | 'stop' | 'restart';

const orders: Readonly<Record<string, Order>> = {
  START: { starts: 'standard' },
  STARTSPECTRUM: { starts: 'spectrum' },
  STARTNOISETEST: { starts: 'noiseTest' },
  FIELDCAL: { starts: 'fieldCalibration' },
  STOP: 'stop',
  REBOOT: 'restart',
  RESET: 'restart',
};

/** The keyword and what follows it, in capitals, of a line as somebody has written it: framed or not. */
export function partsOfLine(line: string) {
  const [, keyword = '', words = ''] = /^\s*(?:\$PKRV,)?(\w+)([^*]*)/i.exec(line) ?? [];
  return { keyword: keyword.toUpperCase(), words: words.toUpperCase() };
}

export function orderIn(line: string): Order | undefined {
  const { keyword } = partsOfLine(line);
  return Object.hasOwn(orders, keyword) ? orders[keyword] : undefined;
}
