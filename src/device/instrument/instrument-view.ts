import { computed, type ShallowRef } from 'vue';
import type { FirmwareVersion, InstrumentIdentity } from '../types';
import { arrivesOnCommandPort } from './data-streams';
import { getFirmwareSupport } from './firmware';
import type { Instrument } from './instrument';

export const AhrsMode = { 0: 'Fixed', 1: 'Hard iron', 2: 'Hard and soft iron' } as const;

const unknownIdentity: InstrumentIdentity = {
  serialNumber: NaN,
  serialNumberString4: '0000',
  serialNumberString6: '000000',
  instrumentName: '---',
};

function identityOf(instrument: Instrument | null): InstrumentIdentity {
  const { serialNumber, instrumentName } = instrument?.id ?? {};
  if (!serialNumber || !instrumentName) return unknownIdentity;
  return {
    serialNumber,
    serialNumberString4: String(serialNumber).padStart(4, '0'),
    serialNumberString6: String(serialNumber).padStart(6, '0'),
    instrumentName,
  };
}

/** Undefined until the group has been read. */
const isOn = (dataStream: string | undefined) =>
  dataStream === undefined ? undefined : arrivesOnCommandPort(dataStream);

/** The state of the current instrument for the pages. */
export function createInstrumentView(current: Readonly<ShallowRef<Instrument | null>>) {
  const config = computed(() => current.value?.config);
  const state = computed(() => current.value?.device.state);
  const fwVersion = computed(() => {
    const version = current.value?.fwVersion;
    return version?.fwString === undefined ? null : (version as FirmwareVersion);
  });
  const isStreaming = computed(() => state.value?.isStreaming.value ?? null);
  const isShowingData = computed(() => {
    if (isStreaming.value) return true;
    return state.value?.connectionType.value === 'FILE' && current.value!.dataNew.readRawCounts().size > 0;
  });
  /** Whether the visible data contains records of a kind. */
  const hasArrived = (flag: 'isStreamingNav' | 'isStreamingAdcp' | 'isStreamingCurrentProfile') =>
    computed(() => isShowingData.value && current.value!.data[flag].value);
  const isInstrumentConnected = computed(() => current.value?.hasLink ?? false);
  const shownMode = computed(() => {
    const hasEnded = isShowingData.value && !isStreaming.value;
    return hasEnded ? current.value!.data.mode : state.value?.mode.value;
  });
  const ahrsMode = computed(() => config.value?.ahrs?.mode);
  /** The reason if the firmware is unknown. Missing features are then unknown too, and no reason for an upgrade. */
  const whyFirmwareUnknown = computed(() => {
    if (!current.value || fwVersion.value) return undefined;
    if (state.value?.connectionType.value === 'FILE') return 'No data of this type yet.';
    return isStreaming.value
      ? 'The firmware version is not known yet. Stop the measurement to read it.'
      : 'The firmware version could not be read from the instrument.';
  });

  return {
    /** Whether the instrument is measuring in any mode; null if there is no instrument. */
    isStreaming,
    /** Whether received data is visible: during a measurement, and for a played file until it is unloaded. */
    isShowingData,
    isStreamingSpectrum: computed(() => shownMode.value === 'spectrum'),
    isStreamingNoiseTest: computed(() => shownMode.value === 'noiseTest'),
    isFieldCalibrating: computed(() => state.value?.isFieldCalibrating.value ?? false),
    isStreamingNav: hasArrived('isStreamingNav'),
    isStreamingAdcp: hasArrived('isStreamingAdcp'),
    isStreamingCurrentProfile: hasArrived('isStreamingCurrentProfile'),
    isRecording: computed(() => state.value?.isRecording.value ?? false),
    isInstrumentConnected,
    /** Whether there is an instrument that can receive commands. A played file can't. */
    hasLiveInstrument: computed(
      () => isInstrumentConnected.value && state.value?.connectionType.value !== 'FILE',
    ),
    connectionType: computed(() => state.value?.connectionType.value ?? undefined),
    onNetwork: computed(() => state.value && state.value.connectionType.value === 'NETWORK'),
    id: computed(() => identityOf(current.value)),
    fwVersion,
    whyFirmwareUnknown,
    supportsNoiseTest: computed(() => getFirmwareSupport(fwVersion.value).supportsNoiseTest),
    hwVersion: computed(() => current.value?.hwVersion ?? null),
    ahrsMode,
    /** Not used yet. */
    ahrsModeString: computed(() => (ahrsMode.value === undefined ? '---' : AhrsMode[ahrsMode.value])),
    /** Whether the instrument estimates its magnetic calibration during measurements. */
    inAhrsEstimationMode: computed(() => ahrsMode.value === 1 || ahrsMode.value === 2),
    instrumentMode: computed(() => config.value?.instrument?.mode),
    navEnabled: computed(() => arrivesOnCommandPort(config.value?.nav?.dataStream)),
    adcpEnabled: computed(() => isOn(config.value?.adcp?.dataStream)),
    currentProfileEnabled: computed(() => isOn(config.value?.currentProfile?.dataStream)),
    currentProfileInterval: computed(() => config.value?.trig?.currentProfileInterval),
  };
}
