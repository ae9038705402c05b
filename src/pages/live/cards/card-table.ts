import type { Component } from 'vue';
import { useSetupStore } from '../../../app';
import type { InstrumentConfig, RecordClassName } from '../../../device';
import CurrentProfileCard from '../../shared/profile/CurrentProfileCard.vue';
import SpectrumCard from '../../shared/spectrum/SpectrumCard.vue';
import { selectionRules, type SensorOption } from '../selection/sensor-selection';
import AdcpDataCard from './AdcpDataCard.vue';
import AhrsCard from './AhrsCard.vue';
import AltimeterDataCard from './AltimeterDataCard.vue';
import FastPressureCard from './FastPressureCard.vue';
import ImuSensorCard from './ImuSensorCard.vue';
import InsCard from './InsCard.vue';
import MagnetometerSensorCard from './MagnetometerSensorCard.vue';
import StringDataCard from './StringDataCard.vue';
import TrackDataCard from './TrackDataCard.vue';

export interface LiveCard extends Pick<SensorOption, 'option' | 'menuPlace'> {
  Card: Component;
  /** The card shows only the newest record, not a batch. */
  isNewestOnly?: boolean;
  /** Returns the card's properties besides those of `cardFrame`. */
  propsOf(data: unknown, config: InstrumentConfig): Record<string, unknown>;
}

/** The card of each record class, in display order. The compass calibration page has cards of its own. */
export const liveCards = {
  BottomTrackData: {
    Card: TrackDataCard,
    option: 'BottomTrack',
    menuPlace: 1,
    propsOf: (td) => ({ td, trackType: 'Bottom' }),
  },
  WaterTrackData: {
    Card: TrackDataCard,
    option: 'WaterTrack',
    menuPlace: 2,
    propsOf: (td) => ({ td, trackType: 'Water' }),
  },
  AltimeterData: { Card: AltimeterDataCard, option: 'Altimeter', menuPlace: 5, propsOf: (ad) => ({ ad }) },
  CurrentProfileData: {
    Card: CurrentProfileCard,
    option: 'CurrentProfile',
    menuPlace: 3,
    isNewestOnly: true,
    propsOf: (cp) => ({ cp }),
  },
  AdcpData: {
    Card: AdcpDataCard,
    option: 'Adcp',
    menuPlace: 4,
    isNewestOnly: true,
    propsOf: (adcp) => ({ adcp }),
  },
  InsDataV2: {
    Card: InsCard,
    option: 'Ins',
    menuPlace: 6,
    propsOf: (ins, { nav }) => ({
      ins,
      configuredFrequency: nav?.outputFrequency,
      useWaterTrackInIns: useSetupStore().insUsesWaterTrack,
    }),
  },
  AhrsDataV2: {
    Card: AhrsCard,
    option: 'Ahrs',
    menuPlace: 7,
    propsOf: (ahrs, config) => ({ ahrs, configuredFrequency: config.ahrs?.outputFrequency }),
  },
  ImuData: {
    Card: ImuSensorCard,
    option: 'Imu',
    menuPlace: 9,
    propsOf: (imu, config) => ({
      imu,
      configuredFrequency: config.imu?.outputFrequency,
      showTable: true,
    }),
  },
  MagnetometerData: {
    Card: MagnetometerSensorCard,
    option: 'Magnetometer',
    menuPlace: 10,
    propsOf: (md, { magnetometer }) => ({
      md,
      configuredFrequency: magnetometer?.sampleFrequency,
      showTable: true,
    }),
  },
  FastPressureData: {
    Card: FastPressureCard,
    option: 'FastPressure',
    menuPlace: 8,
    propsOf: (fp, { fastPressure }) => ({ fp, configuredFrequency: fastPressure?.samplingRate }),
  },
  StringData: {
    Card: StringDataCard,
    option: 'StringData',
    menuPlace: 12,
    isNewestOnly: true,
    propsOf: (sd) => ({ sd }),
  },
  SpectrumDataV3: {
    Card: SpectrumCard,
    option: 'Spectrum',
    menuPlace: 11,
    isNewestOnly: true,
    propsOf: (sd) => ({ sd }),
  },
} satisfies { [Name in Exclude<RecordClassName, 'FieldCalibrationData'>]: LiveCard };

export type LiveClassName = keyof typeof liveCards;

export const cardRules = selectionRules(
  Object.entries<LiveCard>(liveCards).map(([className, card]) => ({
    ...card,
    className: className as LiveClassName,
  })),
);
