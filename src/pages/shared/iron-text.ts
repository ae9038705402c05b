import type { InstrumentConfig } from '../../device';

type Calibration = InstrumentConfig['magnetometerCalibration'];

/** Values of hard or soft iron in one line, with dashes for what is not known. */
export const ironText = (values: readonly (number | undefined)[]): string =>
  values.map((value) => value?.toFixed(3) ?? '--').join('  ');

export const hardIronText = (calibration: Calibration): string =>
  ironText([calibration?.hardIronX, calibration?.hardIronY, calibration?.hardIronZ]);

export const softIronText = (calibration: Calibration): string =>
  ironText([
    calibration?.magnetometerMatrix11,
    calibration?.magnetometerMatrix22,
    calibration?.magnetometerMatrix33,
  ]);
