// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test } from 'vitest';
import { inFastTime } from '../device/application';
import { SERIAL_PACE } from '../device/instrument-connection';
import { openSetup, type OpenSetup } from './setup-connection';

let open: OpenSetup;
beforeEach(async () => {
  open = await openSetup({ serial: true });
});
afterEach(() => open.stop());

const set = () => inFastTime(open.synchronizer.setChangedSetupForms('mission'), SERIAL_PACE);

test.each([1, 60])('a value that changes by itself every %i ms does not prevent "Set"', async (stepMs) => {
  open.simulator.faults.latitudeStepMs = stepMs;
  open.setup.mission.salinity.value = 30;
  expect(await set()).toEqual({ success: true });
  const [salinity, latitude] = open.valuesOf('MISSION', 'SA', 'LAT').saved;
  expect([salinity, Math.floor(Number(latitude))]).toEqual([30, 59]);
});
