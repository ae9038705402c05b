import type { HistoryChartParams } from '../../../charts';

/** The values of one moment for each row and series; NaN if there is no value. */
export interface InsMoment {
  heading: number;
  gnssHeading: number;
  pitch: number;
  roll: number;
  depth: number;
  fomIns: number;
  fomFc1: number;
}

/** The rows of the history, from top to bottom. `depthReach` is the depth at the lower end of the axis, in meters. */
export function historyRows(hasGnss: boolean, depthReach: number): HistoryChartParams[] {
  return [
    {
      yTitle: '[Deg]',
      seriesLabels: hasGnss ? ['Heading', 'GNSS heading'] : ['Heading'],
      seriesColors: ['#e2463c', '#a04fc0'],
      isAngle: true,
      yMin: 0,
      yMax: 360,
      yMinLim: 0,
      yMaxLim: 360,
    },
    {
      yTitle: '[Deg]',
      seriesLabels: ['Pitch', 'Roll'],
      seriesColors: ['#FFCC00', '#CC6600'],
      isAngle: true,
      yMin: -180,
      yMax: 180,
      yMinLim: -180,
      yMaxLim: 180,
    },
    {
      yTitle: 'Depth [m]',
      seriesLabels: ['Depth'],
      seriesColors: ['#3d85d1'],
      yMin: depthReach,
      yMax: 0,
      yMaxLim: 0,
    },
    {
      yTitle: 'Quality',
      seriesLabels: ['Quality of INS', 'Quality of field calibration'],
      seriesColors: ['#4c9a2a', '#99CC66'],
      yMin: 0,
      yMax: 5,
    },
  ];
}

export function historyValues({ heading, gnssHeading, pitch, roll, depth, fomIns, fomFc1 }: InsMoment) {
  return [[heading, gnssHeading], [pitch, roll], [depth], [fomIns, fomFc1]];
}
