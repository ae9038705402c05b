import {
  applyChanges,
  linkAxes,
  sharedChartKit,
  stockThemeDark,
  withDefaults,
  type Dashboard,
} from '../../kit';
import { findPageElement } from '../../builders/common/page-element';
import { isHistoryLength } from '../../builders/common/recent-values';
import { defaultSeriesColors } from '../../components/themes/page-themes';
import { defaultSeriesLabels } from '../../builders/time-charts/series-labels';
import { HistoryRow, type RowParams } from './history-row';
import { rowHeights } from './row-heights';
import type { HistoryChartParams, HistoryDashboardOptions } from './types';

/** Without a length of its own, a history keeps ten times what the chart shows, at most a day at 10 values a second. */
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
  // An emptied or half-typed number field changes nothing.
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

/** Rows of lines that share their time: the newest values stand at X 0, older ones to the left. */
export function createHistoryDashboard(options: HistoryDashboardOptions) {
  const { chartId, xMinLim, xMaxLim = 0, historyChartParams = [{}, {}, {}] } = options;
  if (!chartId) throw new Error('Chart ID must be passed on initializing dashboard');
  const settings = withDefaults<Settings>(defaultSettings, settingsOf(options));
  let switches = [...(options.switches ?? historyChartParams.map(() => true))];
  const rows = historyChartParams.map(
    (params) => new HistoryRow(withDefaults<RowParams>(defaultParams, params), () => settings.xScale),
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

  /** Shows the rows that are switched on, with the axes, titles and legends that each has beside the others. */
  function arrange(): void {
    if (!dashboard) throw new Error('Dashboard is undefined');
    const { axisAreLinked, chartsMayShareLegends, showLegends, xTitle, width } = settings;
    rows.forEach((row, index) => {
      if (!switches[index]) row.hide();
      else if (!row.chart) row.show(dashboard!.createChartXY({ row: index, column: 0 }), timeAxis());
    });
    const looks = rows.map(({ params }, index) => ({
      isShown: switches[index],
      hasTitle: Boolean(params.chartTitle),
    }));
    rowHeights(looks, settings.height, axisAreLinked).forEach((height, row) =>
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

  /** The rows' parameters with the changes; throws before anything has changed. */
  function changedParams(changes: readonly HistoryChartParams[]): RowParams[] {
    if (changes.length !== rows.length) {
      throw new Error('Given chart parameters do not match number of charts in dashboard.');
    }
    return changes.map((change, index) => {
      const params = withDefaults<RowParams>(rows[index].params, change);
      if (params.seriesLabels.length > params.seriesColors.length) {
        throw new Error(`Not enough colors for all labels in chart ${index}`);
      }
      return params;
    });
  }

  /** Tells whether the series have to be drawn anew. */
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
     * One entry for each row, with a list of new values for each of its series. Values that don't come evenly need the
     * seconds that have passed since the last ones.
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

    /** Shows exactly the rows whose switch is on. */
    showCharts(wanted: readonly boolean[] = switches): void {
      const isMatching = wanted.length === rows.length;
      if (isMatching) switches = [...wanted];
      if (!dashboard) throw new Error('Dashboard is undefined');
      if (!isMatching) throw new Error('Switch list does not match the number og charts');
      arrange();
    },

    // Nothing uses what follows yet.

    syncAxis: () => link(true),
    unSyncAxis: () => link(false),

    updateTheme({ theme }: Pick<HistoryDashboardOptions, 'theme'>): void {
      if (!theme) throw new Error('New theme not found');
      settings.theme = theme;
      showTheme();
    },

    hideAllLegends: () => showLegends(false),
    showAllLegends: () => showLegends(true),

    /** Every series keeps at most this many values. */
    setRawDataLength(length: number): void {
      rawDataLength = length;
    },

    clearRawData(): void {
      for (const { series } of rows) for (const values of series) values.clear();
    },

    /** True only until the dashboard has been made for the first time. */
    dashboardIsUndefined: () => dashboard === undefined,
  };
}
