import type { ConversionOptions, ConversionRequest, OutputStream } from './messages';

interface Reporting extends Pick<ConversionOptions, 'signal'> {
  readonly onProgress: (fraction: number) => void;
  /** Called when all input has been read, before the output is assembled. */
  readonly onSaving: () => void;
}

/** Writes one output format. The caller opens and closes the file. */
export type Converter = (
  request: ConversionRequest,
  output: Pick<OutputStream, 'write'>,
  reporting: Reporting,
) => Promise<void>;
