import type { SensorSelectionRule } from '../selection/sensor-selection';

export const tableRules: readonly SensorSelectionRule[] = [
  { counter: 'BottomTrackData', options: ['BottomTrack'] },
  { counter: 'WaterTrackData', options: ['WaterTrack'] },
  { counter: 'CurrentProfileData', options: ['CurrentProfile'] },
  { counter: 'AdcpData', options: ['Adcp'] },
  { counter: 'AltimeterData', options: ['Altimeter'] },
  { counter: 'InsDataV2', options: ['Ins'] },
  { counter: 'AhrsDataV2', options: ['Ahrs'] },
  { counter: 'FastPressureData', options: ['FastPressure'] },
  { counter: 'ImuData', options: ['Imu'] },
  { counter: 'MagnetometerData', options: ['Magnetometer'] },
  { counter: 'SpectrumDataV3', options: ['Spectrum'] },
  { counter: 'StringData', options: ['StringData'] },
];
