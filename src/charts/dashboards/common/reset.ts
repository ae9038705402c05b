import { ref } from 'vue';

/** Counts the calls of `resetSpectrumCharts`. Every spectrum dashboard watches this number. */
export const spectrumChartsResetCounter = ref(0);
/** Counts the calls of `resetProfileCharts`. Every current-profile dashboard watches this number. */
export const profileChartsResetCounter = ref(0);

/** Makes all spectrum dashboards return to the newest samples and to the ranges in their state. Their data is kept. */
export function resetSpectrumCharts(): void {
  spectrumChartsResetCounter.value++;
}

/** Does the same as `resetSpectrumCharts` for all current-profile dashboards. */
export function resetProfileCharts(): void {
  profileChartsResetCounter.value++;
}
