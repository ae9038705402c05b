/*
 * Lists the parts of the current profile dashboard that a user can show or hide. Each switch is a
 * ref onto the app store, so a change made on one page is seen on the others, and the choice
 * outlives the page.
 */
import { toRef } from 'vue';
import { useAppStore } from '../../../app';
import type { DashboardChartToggle } from '../../../charts';

/** The view options of current profiles, shared by all pages that show them. */
export function currentProfileViewOptions(): DashboardChartToggle[] {
  const state = useAppStore().currentProfilePageState;
  return [
    { title: 'Amplitude', isDisplayed: toRef(state, 'showAmplitude') },
    { title: 'Correlation', isDisplayed: toRef(state, 'showCorrelation') },
    { title: 'Velocity', isDisplayed: toRef(state, 'showVelocity'), hasSeparatorAfter: true },
    { title: 'Heatmap', isDisplayed: toRef(state, 'showHeatmap') },
    { title: 'Profile', isDisplayed: toRef(state, 'showProfile') },
    { title: 'Time Series', isDisplayed: toRef(state, 'showTimeSeries') },
  ];
}
