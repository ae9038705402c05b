/** The value of a beam at the line in a dashboard, for the value tables next to the dashboard. */
export interface BeamValueRow {
  /** "Beam 1", "Beam 2", ... */
  name: string;
  values: number[];
}
