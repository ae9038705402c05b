import {
  ApplicationInsights,
  type IConfiguration,
  type ITelemetryItem,
} from '@microsoft/applicationinsights-web';
import { appPackageInfo } from '../package-info';

export type TelemetryClient = ApplicationInsights;

function clientConfig(connectionString: string): IConfiguration & Record<string, unknown> {
  const optedOut = { mode: 2 };
  return {
    connectionString,
    enableAutoRouteTracking: true,
    disableCookiesUsage: true,
    // The logger reports errors, and the requests of the page are private.
    disableExceptionTracking: true,
    disableAjaxTracking: true,
    disableFetchTracking: true,
    // The client must not load settings from its maker's servers or send statistics about itself.
    extensionConfig: { AppInsightsCfgSyncPlugin: { cfgUrl: '', blkCdnCfg: true } },
    featureOptIn: { SdkStats: optedOut, sdkStats: optedOut, iKeyUsage: optedOut },
  };
}

/**
 * Skips repeated page views: the router sets the address twice for each change of the route, and the client reports
 * both.
 */
function createRepetitionFilter(): (item: ITelemetryItem) => boolean {
  let lastAddress: unknown;
  return ({ baseType, baseData }) => {
    if (baseType !== 'PageviewData') return true;
    const isRepeated = baseData?.uri === lastAddress;
    lastAddress = baseData?.uri;
    return !isRepeated;
  };
}

/** `getInstrumentId` returns the instrument id for each telemetry item, or undefined. */
export function startClient(
  connectionString: string,
  userId: string,
  getInstrumentId: () => string | undefined,
): TelemetryClient {
  const client = new ApplicationInsights({ config: clientConfig(connectionString) });
  client.loadAppInsights();
  client.context.application.ver = appPackageInfo.version;
  client.setAuthenticatedUserContext(userId);
  client.addTelemetryInitializer((item) => {
    const instrumentId = getInstrumentId();
    if (instrumentId !== undefined && item.data) item.data = { ...item.data, instrumentId };
  });
  client.addTelemetryInitializer(createRepetitionFilter());
  return client;
}
