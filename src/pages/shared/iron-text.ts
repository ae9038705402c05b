import type { InstrumentConfig } from '../../device';

type Calibration = InstrumentConfig['magnetometerCalibration'];

/** A value of hard or soft iron, or dashes if the value is unknown or not finite. */
export const ironValueText = (value: number | undefined): string =>
  value !== undefined && Number.isFinite(value) ? value.toFixed(3) : '--';

export const ironText = (values: readonly (number | undefined)[]): string =>
  values.map(ironValueText).join('  ');

export const hardIronText = (calibration: Calibration): string =>
  ironText([calibration?.hardIronX, calibration?.hardIronY, calibration?.hardIronZ]);

export const softIronText = (calibration: Calibration): string =>
  ironText([
    calibration?.magnetometerMatrix11,
    calibration?.magnetometerMatrix22,
    calibration?.magnetometerMatrix33,
  ]);
