/*
 * Builds the float fields for three water properties at positions 24, 28 and 32. A caller can give
 * temperature and pressure the export level 'basic'; sound speed takes none.
 */
import { f32 } from '../layout';

/**
 * A level left out reaches `f32` as undefined.
 */
interface Levels {
  readonly temperature?: 'basic';
  readonly pressure?: 'basic';
}

/** The properties of the water in acoustic records. */
export const waterFields = ({ temperature, pressure }: Levels = {}) => ({
  soundSpeed: f32(24, {
    unit: 'm/s',
    description: ['Configured or measured sound velocity.', 'See SETMISSION,SV.'],
  }),
  temperature: f32(28, { level: temperature, unit: '°C', description: 'Temperature in water' }),
  pressure: f32(32, {
    level: pressure,
    unit: 'bar',
    description: [
      'Hydrostatic pressure. Calculated as measured pressure minus the configured offset.',
      'See SETMISSION,POFF.',
    ],
  }),
});
