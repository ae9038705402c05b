import { freezeTable } from '../freeze-table';
import { calibration } from './calibration';
import { instrument } from './instrument';
import { measurement } from './measurement';
import { operation } from './operation';
import { plans } from './plans';
import { recorder } from './recorder';
import { state } from './state';
import { telemetry } from './telemetry';
import { userCalibration } from './user-calibration';

/**
 * The text commands that several profiler families share. The table of a family selects entries by name and adds its
 * own. The order of the parameters is the order of the values in a plain reply.
 */
export const profilerCommandCatalog = freezeTable({
  ...plans,
  ...measurement,
  ...telemetry,
  ...instrument,
  ...calibration,
  ...userCalibration,
  ...state,
  ...operation,
  ...recorder,
});
