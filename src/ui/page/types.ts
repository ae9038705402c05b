/** What covers a page that cannot be used: paragraphs, and blocks of lines. */
export type OverlayMessage = (string | string[])[];
