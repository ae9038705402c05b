import type { LogCode } from './log-map';

export type LogLevel = 'DEBUG' | 'INFO' | 'ERROR';
export type LogType = 'LOG' | 'ERROR';

/** A notice for the user. */
export interface NotifyMessage {
  type: string;
  message: string;
  /** What the user can do about it. */
  caption?: string;
  color?: string;
  /** Only the newest notice on a topic stays visible, so that a success replaces the error before it. */
  topic?: 'connection' | 'silence';
}

export interface LogOptions {
  code?: LogCode;
  level?: LogLevel;
  /** The default is false for `genericLog` and true for `genericError`. */
  copyConsole?: boolean;
  /** Whether the call sends its own telemetry item. The default is true. */
  copyInsight?: boolean;
  notifyUser?: boolean;
  /** Replaces parts of the notice. For an error, the log record also gets this `message`. */
  notifyOptions?: Partial<NotifyMessage>;
}

/** The notice about a failure. */
export interface Failure {
  code?: LogCode;
  /** What happened. The default is the text of the error. */
  message?: string;
  /** What the user can do about the failure. */
  advice?: string;
  topic?: NotifyMessage['topic'];
}

export type InsightProperties = Record<string, unknown>;

export interface InstrumentInfo {
  id: string;
  serialNumber: number;
  family: 'QV3HS';
  type: 'Talvane';
  fwVersion?: object;
  hardware?: object;
}

export interface LogRecord {
  code: number;
  /** An error object if the record is about an unhandled rejection. */
  message: string | Error;
  type: LogType;
  level: LogLevel;
  cause?: unknown;
  stack?: string;
  source?: string;
  lineno?: number;
  colno?: number;
  appName: string;
  appVersion: string;
  when: Date;
  connectionOptions?: { type?: string; options?: object };
  instrumentInfo?: InstrumentInfo;
  userAgent?: object;
  osInfo?: object;
  id?: number;
}

/** The fields that the caller of `addLog` provides. The logger adds the others. */
export type PartialLogRecord = Omit<LogRecord, 'appName' | 'appVersion' | 'when'>;

export type LogDirection = 'next' | 'prev';

/** A record matches if it has exactly these values. */
export type LogFilter = Partial<Record<keyof LogRecord, unknown>>;

export interface LogCriteria {
  fromDate?: Date;
  filter?: LogFilter;
  /** "next" (the default) means oldest first. */
  direction?: LogDirection;
}

export interface LogPageRequest extends LogCriteria {
  /** Number of matching records to skip. */
  fromIndex?: number;
  size?: number;
}

export interface LogStore {
  readonly logUUID: string;
  addLog(record: LogRecord): Promise<void>;
  getAllLogs(): Promise<LogRecord[]>;
  /** Returns all records as a JSON list, oldest first. The progress goes from 0 to 1. */
  exportLogs(onProgress?: (fraction: number) => void): Promise<Blob>;
  clearAllLogs(): Promise<void>;
  getFrom(request?: LogPageRequest): Promise<LogRecord[]>;
  getSize(criteria?: LogCriteria): Promise<number>;
}

export type NotifyListener = (message: NotifyMessage) => void | Promise<void>;

/** The operations of the log store are undefined if the log store could not be opened. */
export interface AppLogger extends Partial<Omit<LogStore, 'addLog' | 'logUUID'>> {
  readonly logUUID: string;
  /** Never fails. Resolves when the record has been stored and passed to telemetry. */
  genericLog(message: string, options?: LogOptions, properties?: InsightProperties): Promise<void>;
  /** Never fails. Resolves when the record has been stored and passed to telemetry. */
  genericError(error: unknown, options?: LogOptions): Promise<void>;
  /** Sends an event to telemetry only. */
  genericInsight(name: string, properties?: InsightProperties): void;
  addLog(record: PartialLogRecord): Promise<void>;
  addEventListener(event: 'notify', listener: NotifyListener): void;
  removeEventListener(event: 'notify', listener: NotifyListener): void;
  dispose(): void;
}
