import type { LogCode } from './log-map';

export type LogLevel = 'DEBUG' | 'INFO' | 'ERROR';
export type LogType = 'LOG' | 'ERROR';

/** What the user is shown. */
export interface NotifyMessage {
  type: string;
  message: string;
  /** What the user can do about it. */
  caption?: string;
  color?: string;
  /** Of all messages on one topic only the newest stays in sight: success takes the place of the error before it. */
  topic?: 'connection' | 'silence';
}

export interface LogOptions {
  code?: LogCode;
  level?: LogLevel;
  /** `genericLog` copies only when true, `genericError` unless false. */
  copyConsole?: boolean;
  /** Unless false, the call sends a telemetry item of its own. */
  copyInsight?: boolean;
  notifyUser?: boolean;
  /** Laid over what the user is shown; its `message` is also what an error's record keeps. */
  notifyOptions?: Partial<NotifyMessage>;
}

/** What the user is told of a failure. */
export interface Failure {
  code?: LogCode;
  /** What happened. Without it, the error's own text tells. */
  message?: string;
  /** What to do about it. */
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
  /** An error object where a failed promise was handled by nobody. */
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

/** What a caller of `addLog` gives; the logger adds the rest. */
export type PartialLogRecord = Omit<LogRecord, 'appName' | 'appVersion' | 'when'>;

export type LogDirection = 'next' | 'prev';

/** Each field must be the record's own, with exactly this value. */
export type LogFilter = Partial<Record<keyof LogRecord, unknown>>;

export interface LogCriteria {
  fromDate?: Date;
  filter?: LogFilter;
  /** "next": oldest first, the default. */
  direction?: LogDirection;
}

export interface LogPageRequest extends LogCriteria {
  /** Matching records to skip. */
  fromIndex?: number;
  size?: number;
}

export interface LogStore {
  readonly logUUID: string;
  addLog(record: LogRecord): Promise<void>;
  getAllLogs(): Promise<LogRecord[]>;
  /** All of them as a JSON list, the oldest first. The progress goes from 0 to 1. */
  exportLogs(onProgress?: (fraction: number) => void): Promise<Blob>;
  clearAllLogs(): Promise<void>;
  getFrom(request?: LogPageRequest): Promise<LogRecord[]>;
  getSize(criteria?: LogCriteria): Promise<number>;
}

export type NotifyListener = (message: NotifyMessage) => void | Promise<void>;

/** The store's operations are absent while there is no log store. */
export interface AppLogger extends Partial<Omit<LogStore, 'addLog' | 'logUUID'>> {
  readonly logUUID: string;
  /** Never fails; done when the record is stored and its telemetry sent. */
  genericLog(message: string, options?: LogOptions, properties?: InsightProperties): Promise<void>;
  /** Never fails; done when the record is stored and its telemetry sent. */
  genericError(error: unknown, options?: LogOptions): Promise<void>;
  /** Telemetry only. */
  genericInsight(name: string, properties?: InsightProperties): void;
  addLog(record: PartialLogRecord): Promise<void>;
  addEventListener(event: 'notify', listener: NotifyListener): void;
  removeEventListener(event: 'notify', listener: NotifyListener): void;
  dispose(): void;
}
