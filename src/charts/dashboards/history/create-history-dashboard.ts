import {
  applyChanges,
  linkAxes,
  sharedChartKit,
  stockThemeDark,
  applyDefaults,
  type Dashboard,
} from '../../kit';
import { findPageElement } from '../../builders/common/page-element';
import { isHistoryLength } from '../../builders/common/recent-values';
import { defaultSeriesColors } from '../../components/themes/page-themes';
import { defaultSeriesLabels } from '../../builders/time-charts/series-labels';
import { HistoryRow, type RowParams } from './history-row';
import { rowHeights } from './row-heights';
import type { HistoryChartParams, HistoryDashboardOptions } from './types';

/** By default, a series keeps ten times the values that its chart shows, at most a day at 10 values a second. */
const KEPT_LENGTHS = 10;
const MAX_VALUES = 864_000;

const defaultParams: RowParams = { seriesLabels: defaultSeriesLabels, seriesColors: defaultSeriesColors };

const defaultSettings = {
  height: 500,
  width: 850,
  theme: stockThemeDark,
  xTitle: undefined as string | undefined,
  historyLength: 60,
  xScale: 1,
  chartsMayShareLegends: false,
  showLegends: true,
  axisAreLinked: true,
};
type Settings = typeof defaultSettings;

function settingsOf(options: Partial<HistoryDashboardOptions>): Partial<Settings> {
  const { height, width, theme, xTitle, xScale, chartsMayShareLegends, showLegends, axisAreLinked } = options;
  // An empty or incomplete number field gives no valid length: keep the old one.
  const historyLength = isHistoryLength(options.historyLength) ? options.historyLength : undefined;
  return {
    height,
    width,
    theme,
    xTitle,
    historyLength,
    xScale,
    chartsMayShareLegends,
    showLegends,
    axisAreLinked,
  };
}

/** Charts in rows with a common time axis. The newest values are at X 0, older values to the left of them. */
export function createHistoryDashboard(options: HistoryDashboardOptions) {
  const { chartId, xMinLim, xMaxLim = 0, historyChartParams = [{}, {}, {}] } = options;
  if (!chartId) throw new Error('Chart ID must be passed on initializing dashboard');
  const settings = applyDefaults<Settings>(defaultSettings, settingsOf(options));
  let switches = [...(options.switches ?? historyChartParams.map(() => true))];
  const rows = historyChartParams.map(
    (params) => new HistoryRow(applyDefaults<RowParams>(defaultParams, params), () => settings.xScale),
  );
  let dashboard: Dashboard | undefined;
  let rawDataLength: number | undefined;
  let unlink: (() => void) | undefined;

  const timeAxis = () => ({ historyLength: settings.historyLength, xMinLim, xMaxLim });

  function createDashboard(): void {
    dispose();
    dashboard = sharedChartKit().createDashboard(findPageElement(chartId), {
      rows: rows.length,
      theme: settings.theme,
      background: settings.theme.chartBackground,
    });
    arrange();
  }

  function dispose(): void {
    unlink?.();
    for (const row of rows) row.hide();
    dashboard?.dispose();
  }

  function showTheme(): void {
    dashboard?.setTheme(settings.theme);
    for (const row of rows) row.showThemeColors();
  }

  /** Shows the rows that are switched on. Which of them have an axis, a title or a legend depends on the other rows. */
  function arrange(): void {
    if (!dashboard) throw new Error('Dashboard is undefined');
    const { axisAreLinked, chartsMayShareLegends, showLegends, xTitle, width } = settings;
    rows.forEach((row, index) => {
      if (!switches[index]) row.hide();
      else if (!row.chart) row.show(dashboard!.createChartXY({ row: index, column: 0 }), timeAxis());
    });
    const layouts = rows.map(({ params }, index) => ({
      isShown: switches[index],
      hasTitle: Boolean(params.chartTitle),
    }));
    rowHeights(layouts, settings.height, axisAreLinked).forEach((height, row) =>
      dashboard!.setRowHeight(row, height),
    );

    const lowest = switches.lastIndexOf(true);
    rows.forEach((row, index) =>
      row.place({
        hasTitle: index === 0 || !axisAreLinked,
        hasTimeAxis: index === lowest || !axisAreLinked,
        hasLegend: showLegends && (index === lowest || !axisAreLinked || !chartsMayShareLegends),
        xTitle,
        legendLeft: Math.round((60 / Math.max(width, 60)) * 100),
      }),
    );
    unlink?.();
    const axes = rows.flatMap(({ chart }) => (chart ? [chart.axisX] : []));
    unlink = axisAreLinked && axes.length > 0 ? linkAxes(axes) : undefined;
  }

  function link(areLinked: boolean): void {
    settings.axisAreLinked = areLinked;
    arrange();
  }

  function showLegends(areShown: boolean): void {
    settings.showLegends = areShown;
    if (dashboard) arrange();
  }

  /** Returns the parameters of the rows with the changes. Throws before any row has changed. */
  function changedParams(changes: readonly HistoryChartParams[]): RowParams[] {
    if (changes.length !== rows.length) {
      throw new Error('Given chart parameters do not match number of charts in dashboard.');
    }
    return changes.map((change, index) => {
      const params = applyDefaults<RowParams>(rows[index].params, change);
      if (params.seriesLabels.length > params.seriesColors.length) {
        throw new Error(`Not enough colors for all labels in chart ${index}`);
      }
      return params;
    });
  }

  /** Applies the parameters to the rows. Returns whether the charts have to be rebuilt for new series or colors. */
  function takeParams(params: readonly RowParams[]): boolean {
    const isOther = params.some(({ seriesLabels, seriesColors }, index) => {
      const { series, params: before } = rows[index];
      return seriesLabels.length !== series.length || String(seriesColors) !== String(before.seriesColors);
    });
    rows.forEach((row, index) => row.takeParams(params[index]));
    return isOther;
  }

  function updateHandler(changes: Partial<HistoryDashboardOptions>) {
    if (changes.chartId !== undefined && changes.chartId !== chartId) {
      throw new Error('chartId does not match the dashboards chartId');
    }
    const params = changes.historyChartParams && changedParams(changes.historyChartParams);
    const before = { ...settings };
    applyChanges<Settings>(settings, settingsOf(changes));
    for (const { series } of rows) for (const values of series) values.setValuesPerUnit(settings.xScale);
    const hasNewSeries = params !== undefined && takeParams(params);

    const hasSize = changes.height !== undefined || changes.width !== undefined;
    if (hasNewSeries || (hasSize && !dashboard)) {
      createDashboard();
    } else if (dashboard) {
      const { historyLength, theme, xScale } = settings;
      if (theme !== before.theme) showTheme();
      if (historyLength !== before.historyLength || xScale !== before.xScale) {
        for (const row of rows) row.showTimeAxis(timeAxis());
      }
      arrange();
    }
    return {
      chartId,
      ...settings,
      historyChartParams: rows.map((row) => row.params),
      switches,
    };
  }

  return {
    createDashboard,
    dispose,
    updateHandler,

    /**
     * Adds values.
     * @param data an entry for each row, which contains a list of new values for each series
     * @param passedSeconds seconds since the last values; needed if values don't arrive at a constant rate
     */
    updateData(data: readonly (readonly (readonly number[])[])[], passedSeconds?: number): void {
      if (!dashboard) throw new Error('Dashboard is undefined');
      if (data.length === 0) throw new Error('Data has no charts');
      if (data.length !== rows.length) throw new Error('Data dimensions does not match dashboards');
      const shown = settings.historyLength * settings.xScale;
      const capacity = rawDataLength ?? Math.min(KEPT_LENGTHS * shown, MAX_VALUES);
      rows.forEach(({ series }, row) => {
        const lists = data[row];
        if (lists.length === 0) throw new Error('Data has no series');
        if (series.length === 0) throw new Error('Series cant be undefined');
        series.forEach((values, index) => {
          const added = lists[index];
          if (added) values.add(added, capacity, passedSeconds);
        });
      });
    },

    /** Shows the rows whose switch is on, and hides the others. */
    showCharts(wanted: readonly boolean[] = switches): void {
      const isMatching = wanted.length === rows.length;
      if (isMatching) switches = [...wanted];
      if (!dashboard) throw new Error('Dashboard is undefined');
      if (!isMatching) throw new Error('Switch list does not match the number og charts');
      arrange();
    },

    // No page uses the functions below; the gallery uses some of them.

    syncAxis: () => link(true),
    unSyncAxis: () => link(false),

    updateTheme({ theme }: Pick<HistoryDashboardOptions, 'theme'>): void {
      if (!theme) throw new Error('New theme not found');
      settings.theme = theme;
      showTheme();
    },

    hideAllLegends: () => showLegends(false),
    showAllLegends: () => showLegends(true),

    /** Sets the maximum number of values in each series. */
    setRawDataLength(length: number): void {
      rawDataLength = length;
    },

    clearRawData(): void {
      for (const { series } of rows) for (const values of series) values.clear();
    },

    /** True until the dashboard has been created for the first time. */
    dashboardIsUndefined: () => dashboard === undefined,
  };
}
