export * from './components/common/types';
export { default as ChartLayout } from './components/common/ChartLayout.vue';
export { createChartXY } from './components/common/create-chart-xy';
export { chartMessages } from './components/common/messages';
export * from './components/themes/axis-scale';
export * from './components/themes/component-themes';
export * from './components/themes/page-themes';

export { default as ChartLine } from './components/line/ChartLine.vue';
export { default as ChartHeader } from './components/header/ChartHeader.vue';
export { default as ChartToggles } from './components/toolbar/ChartToggles.vue';
export { default as ChartsDashboardToolbar } from './components/toolbar/ChartsDashboardToolbar.vue';
export type * from './components/toolbar/types';
export { default as KRangeSelectorChart } from './components/range-selector/KRangeSelectorChart.vue';
export type * from './components/range-selector/range';

export { default as HistoryChart } from './components/history/HistoryChart.vue';
export { default as HistoryChartHeader } from './components/history/HistoryChartHeader.vue';
export * from './components/history/backgrounds';
export { clampAxisInterval } from './components/history/clamp-axis-interval';
export type { HistorySeries } from './components/history/history-series';

export { default as ChartHeatmap } from './components/heatmap/ChartHeatmap.vue';
export { SchemaDataSet } from './components/heatmap/schema-data-set';
export type { HeatmapConfig } from './components/heatmap/types';

export type * from './dashboards/common/types';
export { default as KSpectrumDashboard } from './dashboards/spectrum/KSpectrumDashboard.vue';
export { resetProfileCharts, resetSpectrumCharts } from './dashboards/common/reset';
export type { SpectrumDashboardState, SpectrumSample } from './dashboards/spectrum/types';
export { default as KCurrentProfileDashboard } from './dashboards/current-profile/KCurrentProfileDashboard.vue';
export { cellAt } from './dashboards/current-profile/cell-at';
export { axisLabelsForCoordinateSystem, formatDurationDhms } from './dashboards/current-profile/labels';
export type { CurrentProfileDashboardState, CurrentProfileSample } from './dashboards/current-profile/types';

export type { ChartBuilderOptions } from './builders/common/types';
export * from './builders/common/page-chart';
export { scaleAxesToData, type ScalingStrategy } from './builders/scatter/scale-axes-to-data';
export * from './builders/scatter/create-scatter-chart';
export * from './builders/scatter/create-scatter-chart-3d';
export * from './builders/time-charts/create-line-chart';
export * from './builders/time-charts/create-time-series-chart';
export * from './builders/time-charts/create-range-selector-chart';
export type { TimeSeriesInput } from './builders/time-charts/time-series-input';
export { createHistoryDashboard } from './dashboards/history/create-history-dashboard';
export type * from './dashboards/history/types';
export { createModelViewer } from './builders/model-viewer/create-model-viewer';
export type { ModelViewer, Rotation } from './builders/model-viewer/types';
