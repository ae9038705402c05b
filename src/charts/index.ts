export * from './common/types';
export { default as ChartLayout } from './common/ChartLayout.vue';
export { createChartXY } from './common/create-chart-xy';
export { chartMessages } from './common/messages';
export * from './themes/axis-scale';
export * from './themes/component-themes';
export * from './themes/page-themes';

export { default as ChartLine } from './line/ChartLine.vue';
export { default as ChartHeader } from './header/ChartHeader.vue';
export { default as ChartsDashboardToolbar } from './toolbar/ChartsDashboardToolbar.vue';
export type * from './toolbar/types';
export { default as KRangeSelectorChart } from './range-selector/KRangeSelectorChart.vue';
export type * from './range-selector/range';

export { default as HistoryChart } from './history/HistoryChart.vue';
export { default as HistoryChartHeader } from './history/HistoryChartHeader.vue';
export * from './history/backgrounds';
export { clampAxisInterval } from './history/clamp-axis-interval';
export type { HistorySeries } from './history/history-series';

export { default as ChartHeatmap } from './heatmap/ChartHeatmap.vue';
export { SchemaDataSet } from './heatmap/schema-data-set';
export type { HeatmapConfig } from './heatmap/types';

export type * from './dashboard/types';
export { default as KSpectrumDashboard } from './spectrum/KSpectrumDashboard.vue';
export { resetSpectrumCharts } from './spectrum/reset';
export type { SpectrumDashboardState, SpectrumSample } from './spectrum/types';
export { default as KCurrentProfileDashboard } from './current-profile/KCurrentProfileDashboard.vue';
export { axisLabelsForCoordinateSystem, formatDurationDhms } from './current-profile/labels';
export type { CurrentProfileDashboardState, CurrentProfileSample } from './current-profile/types';

export type { ChartBuilderOptions } from './page-charts/types';
export { scaleAxesToData, type AxisScalingRequest, type ScalingStrategy } from './scatter/scale-axes-to-data';
export * from './scatter/create-scatter-chart';
export * from './scatter/create-scatter-chart-3d';
export * from './time-charts/create-line-chart';
export * from './time-charts/create-time-series-chart';
export * from './time-charts/create-range-selector-chart';
export type { TimeChartOptions } from './time-charts/time-chart';
export type { TimeSeriesInput } from './time-charts/time-series-input';
export { createHistoryDashboard } from './history-dashboard/create-history-dashboard';
export type * from './history-dashboard/types';
export { createModelViewer } from './model-viewer/create-model-viewer';
export type { ModelViewer, Rotation } from './model-viewer/types';
