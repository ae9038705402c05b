import { model } from 'geomagnetism';

/**
 * The World Magnetic Model for a date. Each model is valid for five years. For a date after the last model, the newest one
 * is used.
 */
export function createDeclinationModel(date = new Date()) {
  const magneticModel = model(date, { allowOutOfBoundsModel: true });
  const { start_date: start, end_date: end } = magneticModel;
  return {
    years: `${start.getUTCFullYear()} to ${end.getUTCFullYear()}`,
    isOutdated: date < start || date > end,
    /** Returns the declination in degrees, or undefined for invalid coordinates. */
    declinationAt(latitude: number, longitude: number): number | undefined {
      if (!(Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180)) return undefined;
      return magneticModel.point([latitude, longitude]).decl;
    },
  };
}
