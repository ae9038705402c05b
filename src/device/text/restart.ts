/** The instruments' names, as a part of regular expressions. */
export const modelNames = 'Talvane1000|Meravo XRT1000';
/**
 * The name in the boot message that an instrument sends on its serial line. The same name in the answer to a command
 * is in quotation marks. The message may directly follow a truncated record.
 */
export const bootBanner = new RegExp(`(?<!")Korvel (${modelNames})(?![^"\\r\\n]*")`);
/** Time after the boot message before the instrument accepts commands. */
export const PAUSE_AFTER_BANNER_MS = 1000;
/** A restart can cause a few bytes of noise on a serial line. A boot message is longer, even if a part of it is lost. */
export const MIN_BOOT_TEXT_LENGTH = 16;
/** After this time without output, an instrument whose boot message was damaged can be asked whether it has started. */
export const BOOT_PAUSE_MS = 5000;
/** An instrument that restarts is back within this time, or not at all. */
export const RESTART_LIMIT_MS = 120_000;
