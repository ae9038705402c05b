import { computed } from 'vue';
import {
  getFirmwareSupport,
  RECOMMENDED_FIRMWARE,
  useConnectionStore,
  useInstrumentStore,
  type FirmwareSupport,
} from '../../device';

/**
 * Flags for the pages that the menus offer, derived from the firmware and the arriving records. Only `showNav` is used
 * so far.
 */
export function createFirmwareFlags() {
  const instrument = useInstrumentStore();
  const connection = useConnectionStore();
  const supports = (feature: keyof FirmwareSupport) => getFirmwareSupport(instrument.fwVersion)[feature];

  return {
    recommendedVersion: computed(() => RECOMMENDED_FIRMWARE),
    showFastPressure: computed(() => supports('supportsFastPressure')),
    showCurrentProfile: computed(
      () => instrument.isStreamingCurrentProfile || supports('supportsCurrentProfile'),
    ),
    showNav: computed(
      () => connection.isDataConnection || instrument.isStreamingNav || supports('supportsNavigation'),
    ),
    showAdcp: computed(() => supports('supportsAdcp')),
    showSpectrum: computed(() => instrument.isStreamingSpectrum || supports('supportsSpectrum')),
    showCommunication: computed(() => supports('supportsCommunication')),
  };
}
