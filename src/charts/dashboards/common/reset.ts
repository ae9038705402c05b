import { ref } from 'vue';

/** Counts the resets that every spectrum dashboard follows. */
export const spectrumChartsResetCounter = ref(0);
/** ... and every current-profile dashboard. */
export const profileChartsResetCounter = ref(0);

/** Every spectrum dashboard on the page goes back to the present and the ranges of its state. Its data stay. */
export function resetSpectrumCharts(): void {
  spectrumChartsResetCounter.value++;
}

/** As `resetSpectrumCharts`, for the current profiles. */
export function resetProfileCharts(): void {
  profileChartsResetCounter.value++;
}
