import { appSettings } from '../app-settings';
import type { InsightProperties } from '../log/types';
import type { TelemetryClient } from './client';
import { getTelemetryUserId } from './user-id';

let client: TelemetryClient | undefined;
let instrumentId: string | undefined;

/** Sets the instrument id that is added to every telemetry item. */
export function setTelemetryInstrumentId(id?: string): void {
  instrumentId = id;
}

/** Without this check, the client would send data to its maker if no endpoint is configured. */
function sendsSomewhere(connectionString: string): boolean {
  return /(^|;)\s*IngestionEndpoint\s*=\s*[^;\s]/i.test(connectionString);
}

/** Loads and starts the telemetry client. The client is large, so a build without an endpoint never loads it. */
export async function startTelemetry(
  connectionString: string = appSettings.telemetryConnectionString,
): Promise<void> {
  // An installation gets its id at the first start, even if this build sends no telemetry.
  const userId = getTelemetryUserId();
  if (!sendsSomewhere(connectionString)) return;
  const { startClient } = await import('./client');
  client = startClient(connectionString, userId, () => instrumentId);
}

/** Converts all properties to texts, because the client would send numbers separately, as measurements. */
function asTexts(properties: InsightProperties): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(properties).map(([name, value]) => [
      name,
      typeof value === 'number' ? String(value) : value,
    ]),
  );
}

export function trackEvent(name: string, properties: InsightProperties): void {
  client?.trackEvent({ name }, asTexts(properties));
}

export function trackException(exception: Error, properties: InsightProperties): void {
  client?.trackException({ exception }, asTexts(properties));
}
