import { expect, it } from 'vitest';
import { buildSpectrum, withWrongDataChecksum } from '../../../../tests/instrument/records';
import type { RecordColumns } from '../../../device';
import { recordsToColumns } from '../../../device/live/record-ring-buffer';
import { recordFromBytes } from '../../../device/live/talvane-records';
import { createSpectrumSampler } from './spectrum-samples';

const className = 'SpectrumDataV3';
const axis = { startFrequency: 500_000, stepFrequency: 1953.125 };
const beams = (count: number, bins: number) =>
  Array.from({ length: count }, (_, beam) => Array.from({ length: bins }, (_, bin) => beam + bin / 100));

function columnsOf(...records: Uint8Array[]): RecordColumns<typeof className> {
  return recordsToColumns(records.map((bytes) => recordFromBytes(className, bytes))) as never;
}

it('shares one axis in kHz between spectra with the same bins, and skips damaged spectra and those without a beam', () => {
  const samplesOf = createSpectrumSampler();
  const whole = buildSpectrum({ ...axis, frequencyData: beams(3, 512) });
  const [first, second, ...others] = samplesOf(
    columnsOf(
      whole,
      buildSpectrum({ ...axis, frequencyData: beams(2, 512) }),
      withWrongDataChecksum(whole),
      buildSpectrum({ ...axis, frequencyData: beams(3, 512) }),
    ),
  );
  expect(others).toEqual([]);
  expect(second.frequency).toBe(first.frequency);
  expect([first.frequency.length, first.frequency[0], first.frequency[2]]).toEqual([512, 500, 503.90625]);
  expect(first.amplitudes[2][100]).toBeCloseTo(3);

  const [next] = samplesOf(columnsOf(whole));
  expect(next.frequency).toBe(first.frequency);
  const [other] = samplesOf(columnsOf(buildSpectrum({ ...axis, frequencyData: beams(3, 256) })));
  expect(other.frequency).toHaveLength(256);
});
