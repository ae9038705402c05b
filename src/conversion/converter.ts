import type { ConversionOptions, ConversionRequest, OutputStream } from './messages';

interface Reporting extends Pick<ConversionOptions, 'signal'> {
  readonly onProgress: (fraction: number) => void;
  /** All input has been read, and the output is put together. */
  readonly onSaving: () => void;
}

/** Writes one kind of output. Who calls it opens and closes the file. */
export type Converter = (
  request: ConversionRequest,
  output: Pick<OutputStream, 'write'>,
  reporting: Reporting,
) => Promise<void>;
