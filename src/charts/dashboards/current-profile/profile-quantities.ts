import { computed, ref, type Ref } from 'vue';
import type { ChartSeriesSpec } from '../../components/common/types';
import type { Color, ValueInterval } from '../../kit';
import { defaultSeriesColors } from '../../components/themes/page-themes';
import { createCurrentProfileQuantity } from './create-current-profile-quantity';
import { axisLabelsForCoordinateSystem } from './labels';
import type { CurrentProfileDashboardState, CurrentProfileSample } from './types';
import { createCurrentProfileRanges } from './value-ranges';

type Quantity = ReturnType<typeof createCurrentProfileQuantity>;

/** A quantity and everything that its charts need. */
interface ShownQuantity {
  /** Changes with the names of the series, so that the charts are rebuilt: they read these names only once. */
  id: string;
  title: string;
  unit: string;
  data: Quantity;
  series: Pick<Quantity, 'timeSeries' | 'sliceSeries' | 'heatmapSeries'>;
  /** Range of the value axes. */
  valueRange: Ref<ValueInterval>;
  /** Range of the colors. Zooming in a line chart does not change it. */
  colorRange: Ref<ValueInterval>;
  /** Whether a zoomed-out heatmap shows the highest values instead of means. */
  keepsPeaks?: boolean;
}

/** Returns a series for each label, with that label and its color. */
function nameSeries(
  data: Quantity,
  labels: readonly string[],
  colors: readonly Color[],
): ShownQuantity['series'] {
  const name = (series: readonly ChartSeriesSpec[]) =>
    labels.map((label, index) => ({ ...series[index], label, color: colors[index] }));
  return {
    timeSeries: name(data.timeSeries),
    sliceSeries: name(data.sliceSeries),
    heatmapSeries: name(data.heatmapSeries),
  };
}

/** Creates the five quantities of a profile. They share a range state, which the amplitude updates from its data. */
export function createProfileQuantities(
  state: Readonly<Ref<CurrentProfileDashboardState>>,
  coordinateSystem: Readonly<Ref<string>>,
) {
  const amplitude = createCurrentProfileQuantity();
  const { sharedRangeState } = amplitude;
  const correlation = createCurrentProfileQuantity({
    beamFields: { beam1: 'correlationBeam1', beam2: 'correlationBeam2', beam3: 'correlationBeam3' },
    sharedRangeState,
  });
  const velocity = createCurrentProfileQuantity({
    beamFields: { beam1: 'velocityBeam1', beam2: 'velocityBeam2', beam3: 'velocityBeam3' },
    sharedRangeState,
  });
  const speed = createCurrentProfileQuantity({
    beamFields: { beam1: 'speed', beam2: 'speed', beam3: 'speed' },
    sharedRangeState,
  });
  const direction = createCurrentProfileQuantity({
    beamFields: { beam1: 'direction', beam2: 'direction', beam3: 'direction' },
    sharedRangeState,
  });

  function addData(profile: CurrentProfileSample): void {
    for (const quantity of [amplitude, correlation, velocity]) quantity.addData(profile);
    if (profile.speed) speed.addData(profile);
    if (profile.direction) direction.addData(profile);
  }

  function addMultipleData(profiles: readonly CurrentProfileSample[]): void {
    for (const quantity of [amplitude, correlation, velocity]) quantity.addMultipleData(profiles);
    speed.addMultipleData(profiles.filter((profile) => profile.speed));
    direction.addMultipleData(profiles.filter((profile) => profile.direction));
  }

  const system = computed(() => coordinateSystem.value.toUpperCase());
  const axisRanges = createCurrentProfileRanges(state);
  const colorRanges = createCurrentProfileRanges(state);
  const [, , , speedColor, directionColor] = defaultSeriesColors;

  const velocities = computed((): ShownQuantity => {
    const labels = axisLabelsForCoordinateSystem(system.value, 3);
    const colors = system.value === 'BEAM' ? [] : defaultSeriesColors;
    return {
      id: `Velocity ${system.value}`,
      title: 'Velocity',
      unit: 'm/s',
      data: velocity,
      series: nameSeries(velocity, labels, colors),
      valueRange: axisRanges.velocityValueRange,
      colorRange: colorRanges.velocityValueRange,
    };
  });
  const speeds: ShownQuantity = {
    id: 'Speed',
    title: 'Speed',
    unit: 'm/s',
    data: speed,
    series: nameSeries(speed, ['Speed'], [speedColor]),
    valueRange: axisRanges.speedValueRange,
    colorRange: colorRanges.speedValueRange,
  };
  const directions: ShownQuantity = {
    id: 'Direction',
    title: 'Direction',
    unit: 'deg',
    data: direction,
    series: nameSeries(direction, ['Direction'], [directionColor]),
    valueRange: axisRanges.directionValueRange,
    colorRange: colorRanges.directionValueRange,
    keepsPeaks: true, // the mean of 359 and 1 degrees would be south
  };
  const amplitudes: ShownQuantity = {
    id: 'Amplitude',
    title: 'Amplitude',
    unit: 'dB',
    data: amplitude,
    series: amplitude,
    valueRange: axisRanges.amplitudeValueRange,
    colorRange: ref({ start: 0, end: 100 }),
    keepsPeaks: true,
  };
  const correlations: ShownQuantity = {
    id: 'Correlation',
    title: 'Correlation',
    unit: '%',
    data: correlation,
    series: correlation,
    valueRange: axisRanges.correlationValueRange,
    colorRange: colorRanges.correlationValueRange,
  };

  /** The visible quantities in the order of their charts. */
  const shown = computed((): ShownQuantity[] => {
    const { showVelocity, showSpeed, showDirection, showAmplitude, showCorrelation } = state.value;
    const isEarth = system.value === 'ENU';
    return [
      ...(showVelocity ? [velocities.value] : []),
      ...(showSpeed && isEarth ? [speeds] : []),
      ...(showDirection && isEarth ? [directions] : []),
      ...(showAmplitude ? [amplitudes] : []),
      ...(showCorrelation ? [correlations] : []),
    ];
  });

  return {
    shown,
    rangeState: sharedRangeState,
    yData: amplitude.yData,
    addData,
    addMultipleData,
    /** Resets the ranges of the axes. Each color bar has its own reset button. */
    resetValueRanges: axisRanges.applyStateValueRanges,
  };
}
