/**
 * The name in the boot message that an instrument sends on its serial line. The same name in the answer to a command
 * is in quotation marks. The message may directly follow a truncated record.
 */
export const bootBanner = /(?<!")Korvel (Talvane1000|Meravo XRT1000)(?![^"\r\n]*")/;
/** Time after the boot message before the instrument accepts commands. */
export const PAUSE_AFTER_BANNER_MS = 1000;
/** An instrument that restarts is back within this time, or not at all. */
export const RESTART_LIMIT_MS = 120_000;
