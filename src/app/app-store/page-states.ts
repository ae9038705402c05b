/*
 * Gives each page a reactive object with its view settings, which starts as a copy of the page's
 * frozen defaults. A reset writes the defaults back into that same object instead of replacing it,
 * so components that hold the object stay connected to it.
 */
import { reactive } from 'vue';
import { assignKnownKeys } from '../../core';
import {
  adcpPageDefaults,
  currentProfilePageDefaults,
  firmwarePageDefaults,
  type FirmwarePageState,
  navigationPageDefaults,
  type PageState,
  spectrumPageDefaults,
} from './page-defaults';

/** The view settings of the pages, each with an action that restores the defaults. */
export function createPageStates() {
  // The spread is needed: Vue doesn't make a frozen object reactive, and its fields could not be
  // changed. The explicit type widens the literal types of the defaults.
  const spectrumPageState = reactive<PageState<typeof spectrumPageDefaults>>({ ...spectrumPageDefaults });
  const currentProfilePageState = reactive({ ...currentProfilePageDefaults });
  const adcpPageState = reactive({ ...adcpPageDefaults });
  const navigationPageState = reactive({ ...navigationPageDefaults });
  const firmwarePageState = reactive<FirmwarePageState>({ ...firmwarePageDefaults });
  return {
    spectrumPageState,
    currentProfilePageState,
    adcpPageState,
    navigationPageState,
    firmwarePageState,
    resetSpectrumPageState: () => void assignKnownKeys(spectrumPageState, spectrumPageDefaults),
    resetCurrentProfilePageState: () =>
      void assignKnownKeys(currentProfilePageState, currentProfilePageDefaults),
    resetAdcpPageState: () => void assignKnownKeys(adcpPageState, adcpPageDefaults),
    resetNavigationPageState: () => void assignKnownKeys(navigationPageState, navigationPageDefaults),
    resetFirmwarePageState: () => void assignKnownKeys(firmwarePageState, firmwarePageDefaults),
  };
}
