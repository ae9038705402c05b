import { publishLogger } from '../log/log';
import { createLogger } from '../log/logger';
import { startTelemetry } from '../telemetry/telemetry';

/** The first start-up step, after which the application can write to the log. Never fails. */
export async function startAppLogger(): Promise<void> {
  try {
    await startTelemetry(); // before the logger, so that no event is lost
  } catch (error) {
    console.error(error); // a wrong connection string must not keep the application from starting
  }
  publishLogger(await createLogger());
}
