/*
 * Turns a partial record into a full log record. The log context is read at each call, so a record
 * describes the connection and the instrument of its own moment.
 */
import { appPackageInfo } from '../package-info';
import { logContext, type LogContext } from './log-context';
import type { InstrumentInfo, LogRecord, PartialLogRecord } from './types';

function describeInstrument({
  id,
  fwVersion,
  hwVersion,
}: NonNullable<LogContext['instrument']>): InstrumentInfo {
  // An instrument without a name gets an empty text, and one without a serial number gets -1.
  return {
    id: id.instrumentName ?? '',
    serialNumber: id.serialNumber ?? -1,
    family: 'QV3HS',
    type: 'Talvane',
    ...(fwVersion && { fwVersion }),
    ...(hwVersion && { hardware: hwVersion }),
  };
}

/** Adds the information about the application, the connection and the instrument that every record contains. */
export function completeRecord(partial: PartialLogRecord): LogRecord {
  const { instrument, connection } = logContext() ?? {};
  // `partial` is spread first, so the fields below win over its own.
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
