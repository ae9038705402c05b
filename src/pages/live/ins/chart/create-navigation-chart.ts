import { shallowRef, watch } from 'vue';
import { chartThemeLight } from '../../../../charts';
import { sharedChartKit, type Axis, type ChartTheme, type TextBox } from '../../../../charts/kit';
import { Track } from '../track';

/** A position in meters from the start of the navigation. */
export interface PlacedPoint {
  /** East. */
  x: number;
  /** North. */
  y: number;
}

const AXIS_HEIGHT = 46;
/** Has room for "-99999.00". If the width followed the numbers, its changes would stop "Center chart" on its way. */
const AXIS_WIDTH = 78;
const MARKER_FONT_SIZE = 36;
/** The color of a vehicle whose position is old. */
const OLD_COLOR = '#999999';
/** The initial length of each axis, in meters to either side. */
const FIRST_REACH = 10;
/** More points than the track keeps: adding points to a drawn line costs far less than drawing the line again. */
const MAX_DRAWN_POINTS = 25_000;

const spanOf = ({ interval: { start, end } }: Axis) => end - start;
const middleOf = ({ interval: { start, end } }: Axis) => (start + end) / 2;

function centerAxis(axis: Axis, middle: number, span: number, isAnimated = false): void {
  axis.setInterval({ start: middle - span / 2, end: middle + span / 2 }, { isAnimated });
}

/** Shows the vehicle and its track in meters north and east. Both axes have the same scale. */
export function createNavigationChart({
  chartId,
  theme = chartThemeLight,
  onPick,
}: {
  chartId: string;
  theme?: ChartTheme;
  onPick(point: PlacedPoint): void;
}) {
  const chart = sharedChartKit().createChartXY(document.getElementById(chartId)!, { theme });
  chart.configure({
    cursorMode: 'none',
    padding: { left: 0, right: 0, top: 0, bottom: 0 },
    interactions: { rectangleZoom: 'none', fitOnDoubleClick: false, onAxes: false },
  });
  // The instrument calls east "Y", and the fields for a position do so too.
  chart.axisX.configure({ title: 'East, Y [m]' });
  chart.axisY.configure({ title: 'North, X [m]' });
  chart.axisX.configure({ follow: 'none', thickness: AXIS_HEIGHT });
  chart.axisY.configure({ follow: 'none', thickness: AXIS_WIDTH });
  for (const axis of [chart.axisX, chart.axisY]) centerAxis(axis, 0, 2 * FIRST_REACH);
  const trace = chart.addLineSeries({ name: 'Trace', stroke: { color: '#FFA500', width: 2 } });
  const track = new Track();
  const vehicleHeading = shallowRef<number>();
  const isVehicleOld = shallowRef(false);
  let vehicle: TextBox | undefined;
  let selection: TextBox | undefined;

  /** Adapts the height of the visible area. Its width and the middle of both axes stay the same. */
  function scaleAxis(): void {
    const { width, height, margins } = chart.layout;
    const plotWidth = width - margins.left - margins.right;
    const plotHeight = height - margins.top - margins.bottom;
    if (plotWidth <= 0 || plotHeight <= 0) return;
    centerAxis(chart.axisY, middleOf(chart.axisY), (spanOf(chart.axisX) * plotHeight) / plotWidth);
  }
  chart.on('layoutChange', scaleAxis);
  chart.on('click', ({ x, y }) => onPick({ x, y }));

  const vehicleLook = () => ({
    text: vehicleHeading.value === undefined ? 'O' : 'A',
    rotation: vehicleHeading.value ?? 0,
    color: isVehicleOld.value ? OLD_COLOR : chart.theme.text,
  });
  watch([vehicleHeading, isVehicleOld], () => vehicle?.configure(vehicleLook()));

  function moveVehicle(point: PlacedPoint): void {
    vehicle ??= chart.addTextBox({ ...point, ...vehicleLook(), fontSize: MARKER_FONT_SIZE });
    vehicle.configure(point);
  }

  function centerChartOnPoint({ x, y }: PlacedPoint): void {
    centerAxis(chart.axisX, x, spanOf(chart.axisX), true);
    centerAxis(chart.axisY, y, spanOf(chart.axisY), true);
  }

  return {
    vehicleHeading,
    isVehicleOld,
    moveVehicle,
    centerChartOnPoint,

    /** Moves the vehicle and extends its track. */
    setVehiclePosition(point: PlacedPoint): void {
      moveVehicle(point);
      track.add([point.x, point.y]);
      if (trace.data.sampleCount < MAX_DRAWN_POINTS) trace.data.appendSamples({ x: [point.x], y: [point.y] });
      else trace.data.setSamples({ x: track.points.map(([x]) => x), y: track.points.map(([, y]) => y) });
    },
    clearVehicleTrace(): void {
      track.clear();
      trace.data.clear();
    },

    /** `undefined` removes the marker. */
    moveSelectedMarker(point: PlacedPoint | undefined): void {
      if (!point) selection?.dispose();
      selection =
        point &&
        (selection ??
          chart.addTextBox({ ...point, text: 'O', color: '#00FF00', fontSize: MARKER_FONT_SIZE }));
      if (point) selection?.configure(point);
    },

    centerOnVehicle(): void {
      if (vehicle) centerChartOnPoint(vehicle.options);
    },

    updateHandler({ theme }: { theme?: ChartTheme }): void {
      if (theme) chart.setTheme(theme);
    },
    dispose: () => chart.dispose(),
  };
}
