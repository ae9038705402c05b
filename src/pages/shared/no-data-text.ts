import { useInstrumentStore } from '../../device';

/** During a spectrum or a noise test, the instrument sends few other records, so most live views are empty. */
export function isDiagnosing(): boolean {
  const { isStreamingSpectrum, isStreamingNoiseTest } = useInstrumentStore();
  return isStreamingSpectrum || isStreamingNoiseTest;
}

export const noDataText = (dataName: string): string =>
  `No ${dataName} data in stream${isDiagnosing() ? ' during diagnostics' : ''}`;
