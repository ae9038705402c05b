import { model } from 'geomagnetism';

/**
 * The World Magnetic Model of a day. Each model holds for five years; on a day after them all, the newest one goes
 * on being used.
 */
export function createDeclinationModel(date = new Date()) {
  const magneticModel = model(date, { allowOutOfBoundsModel: true });
  const { start_date: start, end_date: end } = magneticModel;
  return {
    years: `${start.getUTCFullYear()} to ${end.getUTCFullYear()}`,
    isOutdated: date < start || date > end,
    /** In degrees; nothing for a place that doesn't exist. */
    declinationAt(latitude: number, longitude: number): number | undefined {
      if (!(Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180)) return undefined;
      return magneticModel.point([latitude, longitude]).decl;
    },
  };
}
