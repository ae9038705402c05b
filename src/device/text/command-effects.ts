import type { StreamingMode } from '../types';

/** What the instrument does once it has accepted a command line. */
export type CommandEffect =
  { readonly starts: StreamingMode } | 'stop' | 'restart' | 'enterTransparentMode' | 'leaveTransparentMode';

const effects: Readonly<Record<string, CommandEffect>> = {
  START: { starts: 'standard' },
  STARTSPECTRUM: { starts: 'spectrum' },
  STARTNOISETEST: { starts: 'noiseTest' },
  FIELDCAL: { starts: 'fieldCalibration' },
  STOP: 'stop',
  REBOOT: 'restart',
  RESET: 'restart',
  TRANSP_MODE_EN: 'enterTransparentMode',
  TRANSP_MODE_DISABLE: 'leaveTransparentMode',
};

/** The keyword of a command line and the text after it, in capitals. The line may have an NMEA frame. */
export function parseCommandLine(line: string) {
  const [, keyword = '', words = ''] = /^\s*(?:\$PKRV,)?(\w+)([^*]*)/i.exec(line) ?? [];
  return { keyword: keyword.toUpperCase(), words: words.toUpperCase() };
}

export function effectOfCommand(line: string): CommandEffect | undefined {
  const { keyword } = parseCommandLine(line);
  return Object.hasOwn(effects, keyword) ? effects[keyword] : undefined;
}

/** The instrument takes in the sentences of a GNSS receiver without an answer. */
export const isSentence = (line: string): boolean => /^\$(?!PKRV,)/i.test(line);
