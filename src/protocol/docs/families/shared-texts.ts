import { actions } from './actions';
import { calibrations } from './calibration';
import { configurations } from './configuration';
import { information } from './information';

/** The texts of all entries that the families share, and of those that a family has in their place. */
export const sharedTexts = { ...actions, ...information, ...configurations, ...calibrations };
