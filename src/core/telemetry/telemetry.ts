import {
  ApplicationInsights,
  type IConfiguration,
  type ITelemetryItem,
} from '@microsoft/applicationinsights-web';
import { appSettings } from '../app-settings';
import { appPackageInfo } from '../package-info';
import type { InsightProperties } from '../log/types';
import { getTelemetryUserId } from './user-id';

let client: ApplicationInsights | undefined;
let instrumentId: string | undefined;

/** While set, every item carries it. */
export function setTelemetryInstrumentId(id?: string): void {
  instrumentId = id;
}

/** Without an endpoint of ours the client would fall back to one of its maker's. */
function sendsSomewhere(connectionString: string): boolean {
  return /(^|;)\s*IngestionEndpoint\s*=\s*[^;\s]/i.test(connectionString);
}

function clientConfig(connectionString: string): IConfiguration & Record<string, unknown> {
  const optedOut = { mode: 2 };
  return {
    connectionString,
    // The client refuses to start without a key, also when it is to send nothing.
    instrumentationKey: 'none',
    disableTelemetry: !sendsSomewhere(connectionString),
    enableAutoRouteTracking: true,
    disableCookiesUsage: true,
    // The logger reports errors; the requests of the page are nobody's business.
    disableExceptionTracking: true,
    disableAjaxTracking: true,
    disableFetchTracking: true,
    // No settings from its maker's servers, and no statistics about itself.
    extensionConfig: { AppInsightsCfgSyncPlugin: { cfgUrl: '', blkCdnCfg: true } },
    featureOptIn: { SdkStats: optedOut, sdkStats: optedOut, iKeyUsage: optedOut },
  };
}

/** The router touches the address twice for each change of the route, and the client reports both. */
function createRepetitionFilter(): (item: ITelemetryItem) => boolean {
  let lastAddress: unknown;
  return ({ baseType, baseData }) => {
    if (baseType !== 'PageviewData') return true;
    const isRepeated = baseData?.uri === lastAddress;
    lastAddress = baseData?.uri;
    return !isRepeated;
  };
}

export function startTelemetry(connectionString: string = appSettings.telemetryConnectionString): void {
  const created = new ApplicationInsights({ config: clientConfig(connectionString) });
  created.loadAppInsights();
  created.context.application.ver = appPackageInfo.version;
  created.setAuthenticatedUserContext(getTelemetryUserId());
  created.addTelemetryInitializer((item) => {
    if (instrumentId !== undefined && item.data) item.data = { ...item.data, instrumentId };
  });
  created.addTelemetryInitializer(createRepetitionFilter());
  client = created;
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
