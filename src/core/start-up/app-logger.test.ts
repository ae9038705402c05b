/*
 * Checks the order of the first start-up step, with telemetry and the logger mocked: no logger may
 * exist while telemetry is still starting, and exactly one is created afterwards.
 */
import { expect, it, vi } from 'vitest';
import { createLogger } from '../log/logger';
import { startTelemetry } from '../telemetry/telemetry';
import { startAppLogger } from './app-logger';

vi.mock('../log/log');
vi.mock('../log/logger');
vi.mock('../telemetry/telemetry');

it('creates the logger only after telemetry has started, so that no event is lost', async () => {
  let finishLoading = () => {};
  vi.mocked(startTelemetry).mockReturnValue(new Promise((resolve) => (finishLoading = resolve)));
  const started = startAppLogger();
  // Lets pending promise callbacks run, so that a logger created too early would be noticed.
  await new Promise(setImmediate);
  expect(createLogger).not.toHaveBeenCalled();
  finishLoading();
  await started;
  expect(createLogger).toHaveBeenCalledOnce();
});
