/** Message on a page that cannot be used. A text is a paragraph, a list is a block of lines. */
export type OverlayMessage = (string | string[])[];
