// Simulated samples, in the form that the diagnostics and current-profile views create from the instrument's records.
import { onBeforeUnmount, shallowRef, type ShallowRef } from 'vue';
import type { CurrentProfileSample, SpectrumSample } from '../../charts';
import { talvaneDataTypes } from '../../records/talvane';
import {
  currentProfileRecord,
  spectrumRecord,
  type Moment,
} from '../../../tests/instrument/dive/dive-records';

/**
 * Origin of the simulated timeline, taken once when the module loads, so history and live samples
 * join without a gap.
 */
const opened = Date.now();
/**
 * Counts seconds from 600 at `opened`. History that begins two minutes earlier starts at 480, so
 * the counter stays positive.
 */
const momentAt = (time: number): Moment => ({
  seconds: 600 + (time - opened) / 1000,
  time,
  isSystemClock: true,
  serialNumber: 100_123,
});

/**
 * Dividing by 1023, not 1024, puts the last bin exactly on 1500: bin 0 is 500, bin 1023 is 500 +
 * 1000. All spectrum samples share this array, so a consumer must not change it.
 */
const bins = Float32Array.from({ length: 1024 }, (_, bin) => 500 + (bin * 1000) / 1023);

export function spectrumAt(time: number): SpectrumSample {
  const record = new talvaneDataTypes.SpectrumDataV3(spectrumRecord(momentAt(time), false, 1));
  return { ts: time, frequency: bins, amplitudes: record.spectrumData.frequencyData! };
}

const layout = { cells: 40, cellSize: 0.5, blankingDistance: 0.5 };
/**
 * Runs from 0.5 for cell 0 to 0.5 + 39 * 0.5 = 20 for cell 39. Shared by all profiles, like
 * `bins`.
 */
const range = Float64Array.from(
  { length: layout.cells },
  (_, cell) => layout.blankingDistance + cell * layout.cellSize,
);

export function currentProfileAt(time: number): CurrentProfileSample {
  const record = new talvaneDataTypes.CurrentProfileData(currentProfileRecord(momentAt(time), layout, false));
  const [amplitudeBeam1, amplitudeBeam2, amplitudeBeam3] = record.amplitudeData;
  const [correlationBeam1, correlationBeam2, correlationBeam3] = record.correlationData;
  const [velocityBeam1, velocityBeam2, velocityBeam3] = record.velocityData;
  return {
    ts: time,
    range,
    amplitudeBeam1,
    amplitudeBeam2,
    amplitudeBeam3,
    correlationBeam1,
    correlationBeam2,
    correlationBeam3,
    velocityBeam1,
    velocityBeam2,
    velocityBeam3,
  };
}

/** A measurement that started two minutes ago: `multipleData` contains the samples so far, `data` the newest one. */
export function useSimulatedStream<Sample>(
  sampleAt: (time: number) => Sample,
  hertz: number,
): { data: ShallowRef<Sample | undefined>; multipleData: Sample[] } {
  const every = 1000 / hertz;
  // Oldest first. At 2 hertz this gives 240 samples, from 120 s to 500 ms before `opened`.
  const multipleData = Array.from({ length: 120 * hertz }, (_, index) =>
    sampleAt(opened - (120 * hertz - index) * every),
  );
  const data = shallowRef<Sample>();
  // `data` stays undefined until the first interval has passed.
  const timer = setInterval(() => (data.value = sampleAt(Date.now())), every);
  // Vue ties this hook to the component being set up, so call the function synchronously in
  // `setup`; otherwise the timer keeps running.
  onBeforeUnmount(() => clearInterval(timer));
  return { data, multipleData };
}
