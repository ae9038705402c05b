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
 * The text commands that the profiler families share. A family's set names the entries that it takes, and adds its own.
 * Within an entry the order of the parameters is that of the values in a plain reply.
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
