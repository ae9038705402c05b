import type { SpectrumDashboardState } from '../../../charts';
import type { ChartHeights } from '../../shared/chart-height';

type ShownCharts = Pick<
  SpectrumDashboardState,
  | 'showRealtime'
  | 'showLast60Average'
  | 'showCumulativeAverage'
  | 'showHeatmap'
  | 'showProjectionsAndDistribution'
>;

/** Heights in pixels of each chart, including its title and axis. */
const LOW = { spectrum: 150, heatmap: 220, projections: 160, smallest: 190 };
/** With these heights, every plot is at least 120 pixels high. */
const READABLE = { spectrum: 215, heatmap: 220, projections: 200, smallest: 230 };

function heightOf(shown: ShownCharts, heights: typeof LOW): number {
  const { showRealtime, showLast60Average, showCumulativeAverage } = shown;
  const spectra =
    [showRealtime, showLast60Average, showCumulativeAverage].filter(Boolean).length * heights.spectrum;
  const details =
    (shown.showHeatmap ? heights.heatmap : 0) +
    (shown.showProjectionsAndDistribution ? heights.projections : 0);
  // If both are shown, each gets half of the height.
  const height = spectra && details ? 2 * Math.max(spectra, details) : spectra + details;
  return Math.max(height, heights.smallest);
}

export function spectrumHeights(shown: ShownCharts): ChartHeights {
  return { low: heightOf(shown, LOW), readable: heightOf(shown, READABLE) };
}
