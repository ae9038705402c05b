/** Describes the connection and the instrument. Read again for every log record. */
export interface LogContext {
  readonly connection: { readonly type?: string | null; readonly options?: object } | undefined;
  readonly instrument:
    | {
        readonly id: { readonly instrumentName?: string; readonly serialNumber?: number };
        readonly fwVersion?: object | null;
        readonly hwVersion?: object | null;
      }
    | null
    | undefined;
}

let provided: LogContext | undefined;

/** Called by the device module at start-up. Earlier log records don't mention an instrument. */
export function provideLogContext(context: LogContext | undefined): void {
  provided = context;
}

export function logContext(): LogContext | undefined {
  return provided;
}
