import { instrumentFacts, type CurrentInstrumentFacts } from '../instrument-facts';
import { appPackageInfo } from '../package-info';
import type { InstrumentInfo, LogRecord, PartialLogRecord } from './types';

function describeInstrument({ id, fwVersion, hwVersion }: CurrentInstrumentFacts): InstrumentInfo {
  return {
    id: id.instrumentName ?? '',
    serialNumber: id.serialNumber ?? -1,
    family: 'QV3HS',
    type: 'Talvane',
    ...(fwVersion && { fwVersion }),
    ...(hwVersion && { hardware: hwVersion }),
  };
}

/** Adds what every record tells of the application, the connection and the instrument. */
export function completeRecord(partial: PartialLogRecord): LogRecord {
  const facts = instrumentFacts();
  const instrument = facts?.instrumentStore.instrument;
  const connection = facts?.connectionStore.connectionOptions;
  return {
    ...partial,
    appName: appPackageInfo.name,
    appVersion: appPackageInfo.version,
    when: new Date(),
    ...(connection?.options && {
      connectionOptions: { type: connection.type ?? undefined, options: connection.options },
    }),
    ...(instrument && { instrumentInfo: describeInstrument(instrument) }),
  };
}
