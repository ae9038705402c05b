import type { SpectrumSample } from '../../../charts';
import type { RecordColumns } from '../../../device';
import { createSharedAxis } from '../../shared/shared-axis';

const BEAMS = 3;

/** Creates the dashboard's samples without damaged and empty records. Spectra with the same bins share one axis. */
export function createSpectrumSampler() {
  /** Frequencies in Hz; the axis is in kHz. */
  const spectrumAxis = createSharedAxis((bins, startFrequency, stepFrequency) =>
    Float32Array.from({ length: bins }, (_, bin) => (startFrequency + bin * stepFrequency) / 1000),
  );

  return (columns: RecordColumns<'SpectrumDataV3'>): SpectrumSample[] =>
    columns.spectrumData.flatMap((spectrum, index) => {
      const { startFrequency, stepFrequency, frequencyData: beams = [] } = spectrum ?? {};
      const hasAxis = startFrequency !== undefined && stepFrequency !== undefined;
      if (!columns.checkSumOk[index] || !hasAxis || beams.length < BEAMS) return [];
      return {
        ts: columns.dateTime[index].getTime(),
        frequency: spectrumAxis(beams[0].length, startFrequency, stepFrequency),
        amplitudes: beams.map((amplitudes) => Float32Array.from(amplitudes)),
      };
    });
}
