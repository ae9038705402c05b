/** What each log record tells of the link and the instrument. Read at every record. */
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

/** Called once at start-up by the device side; until then records tell nothing of an instrument. */
export function provideLogContext(context: LogContext | undefined): void {
  provided = context;
}

export function logContext(): LogContext | undefined {
  return provided;
}
