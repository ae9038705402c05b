import { actions } from './actions';
import { calibrations } from './calibration';
import { configurations } from './configuration';
import { information } from './information';

/** The texts of all shared entries, and of the entries that replace them in some families. */
export const sharedTexts = { ...actions, ...information, ...configurations, ...calibrations };
