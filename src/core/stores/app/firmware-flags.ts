/*
 * Derives computed flags for the menus from the instrument facts, which can be missing. Firmware
 * support turns a page on, and for some pages a running stream or a data connection does so even
 * without it. Without facts, each page flag is false and the recommended version is undefined.
 */
import { computed } from 'vue';
import { instrumentFacts, type FirmwareSupportFacts } from '../../instrument-facts';

/** Which pages the menus offer, by what the firmware can and what is streaming. */
export function createFirmwareFlags() {
  const instrument = () => instrumentFacts()?.instrumentStore;
  // Without facts, the optional chain stops before the version is looked up, and the answer is
  // false.
  const supports = (feature: keyof FirmwareSupportFacts) =>
    instrumentFacts()?.getFirmwareSupport(instrument()?.fwVersion)[feature] ?? false;

  return {
    recommendedVersion: computed(() => instrumentFacts()?.recommendedFirmware),
    showFastPressure: computed(() => supports('supportsFastPressure')),
    showCurrentProfile: computed(
      () => instrument()?.isStreamingCurrentProfile || supports('supportsCurrentProfile'),
    ),
    showNav: computed(
      () =>
        instrumentFacts()?.connectionStore.isDataConnection ||
        instrument()?.isStreamingNav ||
        supports('supportsNavigation'),
    ),
    showAdcp: computed(() => supports('supportsAdcp')),
    showSpectrum: computed(() => instrument()?.isStreamingSpectrum || supports('supportsSpectrum')),
    showCommunication: computed(() => supports('supportsCommunication')),
  };
}
