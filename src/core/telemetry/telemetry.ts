import { appSettings } from '../app-settings';
import type { InsightProperties } from '../log/types';
import type { TelemetryClient } from './client';
import { getTelemetryUserId } from './user-id';

let client: TelemetryClient | undefined;
let instrumentId: string | undefined;

/** While set, every item carries it. */
export function setTelemetryInstrumentId(id?: string): void {
  instrumentId = id;
}

/** Without an endpoint of ours the client would fall back to one of its maker's. */
function sendsSomewhere(connectionString: string): boolean {
  return /(^|;)\s*IngestionEndpoint\s*=\s*[^;\s]/i.test(connectionString);
}

/** Loads and starts the client. It is large, so a build without an endpoint never loads it. */
export async function startTelemetry(
  connectionString: string = appSettings.telemetryConnectionString,
): Promise<void> {
  // An installation gets its id at its first start, even if that build sends nothing.
  const userId = getTelemetryUserId();
  if (!sendsSomewhere(connectionString)) return;
  const { startClient } = await import('./client');
  client = startClient(connectionString, userId, () => instrumentId);
}

/** The client would take numbers out of the properties and send them as measurements. */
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
