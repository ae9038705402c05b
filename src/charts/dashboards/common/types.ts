/** A beam's value at the line of a dashboard, for the value tables beside it. */
export interface BeamValueRow {
  /** "Beam 1", "Beam 2", ... */
  name: string;
  values: number[];
}
