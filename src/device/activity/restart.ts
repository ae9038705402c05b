/** What an instrument says on its serial line when it has booted. */
export const bootBanner = /Korvel (Talvane1000|Meravo XRT1000)/;
/** It takes no command before this much has passed since then. */
export const PAUSE_AFTER_BANNER_MS = 1000;
/** An instrument that hasn't come back by then will not. */
export const RESTART_LIMIT_MS = 120_000;
