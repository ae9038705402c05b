import type { RecordColumns } from '../../../device';
import type { ModelViewer, Rotation } from '../../../charts';
import type { LiveClassName } from '../cards/card-table';
import type { LiveChartSpec } from '../charts/live-chart-spec';

/** A 3D model that is rotated by the data. */
export interface SensorModel {
  file: string;
  /** The initial rotation of the model in the file. */
  rotation?: Rotation;
  /** Called for each batch. `passedSeconds` is 0 for the first batch after a start, a pause or a gap. */
  turn(viewer: ModelViewer, batch: RecordColumns, passedSeconds: number): void;
}

/** Describes a live view: a sensor's card beside its charts. */
export interface SensorView {
  /** The view's name in the telemetry. */
  name: string;
  /** The record class of the view's card. */
  className: LiveClassName;
  /** The first chart determines the data rate. */
  charts: readonly LiveChartSpec[];
  /** Additional charts in advanced mode. */
  advancedCharts?: readonly LiveChartSpec[];
  /** If given, only one chart is shown at a time, and the user chooses it by these names. */
  chartChoice?: readonly string[];
  cardModel?: SensorModel;
  /** Shown below the charts. */
  model?: SensorModel;
}
