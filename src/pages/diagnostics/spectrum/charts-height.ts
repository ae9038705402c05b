import type { SpectrumDashboardState } from '../../../charts';

type ShownCharts = Pick<
  SpectrumDashboardState,
  | 'showRealtime'
  | 'showLast60Average'
  | 'showCumulativeAverage'
  | 'showHeatmap'
  | 'showProjectionsAndDistribution'
>;

const SPECTRUM = 150;
const HEATMAP = 220;
const PROJECTIONS = 160;
const SMALLEST = 190;

/** Minimum height in pixels at which the chosen charts are readable. In a lower window, the page scrolls. */
export function neededHeight(shown: ShownCharts): number {
  const { showRealtime, showLast60Average, showCumulativeAverage } = shown;
  const spectra = [showRealtime, showLast60Average, showCumulativeAverage].filter(Boolean).length * SPECTRUM;
  const details =
    (shown.showHeatmap ? HEATMAP : 0) + (shown.showProjectionsAndDistribution ? PROJECTIONS : 0);
  // If both are shown, each gets half of the height.
  const height = spectra && details ? 2 * Math.max(spectra, details) : spectra + details;
  return Math.max(height, SMALLEST);
}
