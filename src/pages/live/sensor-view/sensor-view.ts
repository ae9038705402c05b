import type { RecordColumns } from '../../../device';
import type { ModelViewer, Rotation } from '../../../charts';
import type { LiveClassName } from '../cards/card-table';
import type { LiveChartSpec } from '../charts/live-chart-spec';

/** A 3D model that the data turn. */
export interface SensorModel {
  file: string;
  /** How the file's model stands at first. */
  rotation?: Rotation;
  /** Called for each batch. No time has passed for the first one after a start, a pause or a gap. */
  turn(viewer: ModelViewer, batch: RecordColumns, passedSeconds: number): void;
}

/** Describes a live view: a sensor's card beside its charts. */
export interface SensorView {
  /** In the telemetry. */
  name: string;
  /** Whose records it shows, on their card. */
  className: LiveClassName;
  /** The data rate is that of the first. */
  charts: readonly LiveChartSpec[];
  /** Follow in advanced mode. */
  advancedCharts?: readonly LiveChartSpec[];
  /** One chart at a time is shown, under these names. */
  chartChoice?: readonly string[];
  /** Stands on the card. */
  cardModel?: SensorModel;
  /** Stands below the charts. */
  model?: SensorModel;
}
