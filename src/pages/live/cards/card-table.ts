import type { Component } from 'vue';
import { useSetupStore } from '../../../app';
import type { InstrumentConfig } from '../../../device';
import CurrentProfileCard from '../../shared/profile/CurrentProfileCard.vue';
import SpectrumCard from '../../shared/spectrum/SpectrumCard.vue';
import AdcpDataCard from './AdcpDataCard.vue';
import AhrsCard from './AhrsCard.vue';
import AltimeterDataCard from './AltimeterDataCard.vue';
import FastPressureCard from './FastPressureCard.vue';
import ImuSensorCard from './ImuSensorCard.vue';
import InsCard from './InsCard.vue';
import MagnetometerSensorCard from './MagnetometerSensorCard.vue';
import StringDataCard from './StringDataCard.vue';
import TrackDataCard from './TrackDataCard.vue';

export interface LiveCard {
  Card: Component;
  /** What the user chooses it by. */
  option: string;
  /** The card shows the newest record alone, not a batch. */
  isNewestOnly?: boolean;
  /** What it takes besides its frame. */
  propsOf(data: unknown, config: InstrumentConfig): Record<string, unknown>;
}

/** The card of each class of records, in the order of their display. */
export const liveCards = {
  BottomTrackData: {
    Card: TrackDataCard,
    option: 'BottomTrack',
    propsOf: (td) => ({ td, trackType: 'Bottom' }),
  },
  WaterTrackData: {
    Card: TrackDataCard,
    option: 'WaterTrack',
    propsOf: (td) => ({ td, trackType: 'Water' }),
  },
  AltimeterData: { Card: AltimeterDataCard, option: 'Altimeter', propsOf: (ad) => ({ ad }) },
  CurrentProfileData: {
    Card: CurrentProfileCard,
    option: 'CurrentProfile',
    isNewestOnly: true,
    propsOf: (cp) => ({ cp }),
  },
  AdcpData: { Card: AdcpDataCard, option: 'Adcp', isNewestOnly: true, propsOf: (adcp) => ({ adcp }) },
  InsDataV2: {
    Card: InsCard,
    option: 'Ins',
    propsOf: (ins, { nav }) => ({
      ins,
      configuredFrequency: nav?.outputFrequency,
      useWaterTrackInIns: useSetupStore().insUsesWaterTrack,
    }),
  },
  AhrsDataV2: {
    Card: AhrsCard,
    option: 'Ahrs',
    propsOf: (ahrs, config) => ({ ahrs, configuredFrequency: config.ahrs?.outputFrequency }),
  },
  ImuData: {
    Card: ImuSensorCard,
    option: 'Imu',
    propsOf: (imu, config) => ({
      imu,
      configuredFrequency: config.imu?.outputFrequency,
      showTable: true,
    }),
  },
  MagnetometerData: {
    Card: MagnetometerSensorCard,
    option: 'Magnetometer',
    propsOf: (md, { magnetometer }) => ({
      md,
      configuredFrequency: magnetometer?.sampleFrequency,
      showTable: true,
    }),
  },
  FastPressureData: {
    Card: FastPressureCard,
    option: 'FastPressure',
    propsOf: (fp, { fastPressure }) => ({ fp, configuredFrequency: fastPressure?.samplingRate }),
  },
  StringData: {
    Card: StringDataCard,
    option: 'StringData',
    isNewestOnly: true,
    propsOf: (sd) => ({ sd }),
  },
  SpectrumDataV3: {
    Card: SpectrumCard,
    option: 'Spectrum',
    isNewestOnly: true,
    propsOf: (sd) => ({ sd }),
  },
} satisfies Record<string, LiveCard>;

export type LiveClassName = keyof typeof liveCards;
