/*
 * Checks the decoding of a spectrum record against bytes built by hand: the common header with its
 * status words, then the one optional block. The shared helper `testRecord` receives the class,
 * the bytes and the expected values, and `flagsAt` with `bit` names the configuration bit that
 * belongs to the block.
 */
import { profilerHeader, profilerValues } from '../../../../tests/records/profiler-header';
import { recordData } from '../../../../tests/records/record-data';
import { testRecord } from '../../../../tests/records/record-tests';
import { SpectrumDataV3 } from './spectrum-data';

// The word at 30 is (2 << 13) | 3 = 16387, meaning two beams and three bins, so the block needs 2
// × 3 samples of two bytes after its 64 header bytes: 64 + 12. The samples fill the first beam's
// row before the second. The neighbours -32768 and -32767 pin down the missing marker: the first
// is expected as -Infinity, while the second is an ordinary reading of -327.67 dB.
testRecord(SpectrumDataV3, {
  id: 32,
  label: 'Spectrum',
  columns: 94,
  data: profilerHeader({ u16: { 30: (2 << 13) | 3 } }),
  flagsAt: 2,
  values: {
    ...profilerValues,
    beamsAndBins: { numberOfBeams: 2, numberOfBins: 3 },
    configuration: { hasPressureSensor: false },
    error: { sensorReadFailure: true, tagErrorBeam1InPhase: false, tagErrorBeam4QuadraturePhase: true },
    statusExtended: {
      procIdle3: true,
      procIdle6: false,
      externalSoundVelocityProbe: true,
      internalProcessing: true,
    },
    status: {
      blankingDistanceScalingInCm: false,
      echosounderFrequencyBin: 9,
      echosounderIndex: 2,
      previousWakeupState: 'RTC alarm',
      autoOrientation: 'Auto',
      orientation: 'ZDOWN',
      wakeUpState: 'Low voltage',
    },
  },
  blocks: [
    {
      bit: 15,
      data: recordData(64 + 12, {
        f32: { 0: [400_000, 1000] },
        i16: { 64: [1234, -100, -32768, -32767, 0, 9] },
      }),
      values: {
        spectrumData: {
          startFrequency: 400_000,
          stepFrequency: 1000,
          frequencyData: [
            [12.34, -1, -Infinity],
            [-327.67, 0, 9 * 0.01],
          ],
        },
      },
    },
  ],
});
