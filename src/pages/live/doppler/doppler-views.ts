import CurrentProfile from '../../shared/profile/CurrentProfile.vue';
import { ifValid, liveChart, trackVelocity, type Lines } from '../charts/live-chart-spec';
import { sensorTab, type SensorTab } from '../sensor-view/sensor-tabs';
import type { SensorView } from '../sensor-view/sensor-view';
import AdcpDataView from './AdcpDataView.vue';

type TrackName = 'BottomTrackData' | 'WaterTrackData';

/** One line for each beam, with gaps where the estimate failed. */
const beams =
  (member: 'velocity' | 'distance' | 'fom', flag: 'Velocity' | 'Distance' | 'Fom'): Lines<TrackName> =>
  (track) =>
    Object.fromEntries(
      ([1, 2, 3] as const).map((beam) => [
        `B${beam}`,
        ifValid(track[`${member}Beam${beam}`], (index) => track.status[index][`beam${beam}${flag}Valid`]),
      ]),
    );

const trackView = (className: TrackName): SensorView => ({
  name: className,
  className,
  charts: [
    liveChart(className, { title: 'XYZ velocity', unit: 'm/s', range: [-6, 6] }, trackVelocity),
    liveChart(
      className,
      { title: 'Beam velocity', unit: 'm/s', range: [-6, 6] },
      beams('velocity', 'Velocity'),
    ),
  ],
  advancedCharts: [
    liveChart(
      className,
      { title: 'Beam distance', unit: 'm', range: [0, 40] },
      beams('distance', 'Distance'),
    ),
    liveChart(className, { title: 'Beam quality', unit: 'fom', range: [0, 1] }, beams('fom', 'Fom')),
  ],
});

const altimeterView: SensorView = {
  name: 'AltimeterData',
  className: 'AltimeterData',
  charts: [
    liveChart(
      'AltimeterData',
      { title: 'Altimeter', unit: 'm', range: [-10, 10], refreshLimit: 5000 },
      ({ altimeterDistance, status }) => ({
        Distance: ifValid(altimeterDistance, (index) => status[index].altimeterDistanceValid),
      }),
    ),
    liveChart(
      'AltimeterData',
      { title: 'Pressure', unit: 'Bar', range: [-10, 10], refreshLimit: 5000 },
      ({ pressure, status }) => ({
        Pressure: ifValid(pressure, (index) => status[index].pressureValid),
      }),
    ),
  ],
};

export const dopplerTabs: readonly SensorTab[] = [
  sensorTab('bottomTrack', 'Bottom Track', 'k-bottom-track', trackView('BottomTrackData')),
  sensorTab('waterTrack', 'Water Track', 'k-water-track', trackView('WaterTrackData')),
  { id: 'currentProfile', label: 'Current Profile', icon: 'fa-thin fa-water', Content: CurrentProfile },
  { id: 'adcp', label: 'ADCP', icon: 'fa-thin fa-water', Content: AdcpDataView },
  sensorTab('altimeter', 'Altimeter', 'fa-thin fa-arrows-up-down', altimeterView),
];
