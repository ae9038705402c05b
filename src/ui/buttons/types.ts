/** The style of a button. The attributes of each variant are listed in `variants.ts`. */
export type ButtonVariant =
  | 'primary'
  | 'secondary'
  | 'solidNegative'
  | 'outlineNegative'
  | 'solidPositive'
  | 'outlinePositive'
  | 'transparent'
  | 'transparentIcon';

/** A point of an element, for example "center right". */
export type AnchorPoint = `${'top' | 'center' | 'bottom'} ${'left' | 'middle' | 'right' | 'start' | 'end'}`;

export interface TooltipSpec {
  label?: string;
  /** The point of the button that the tooltip is attached to. */
  anchor?: AnchorPoint;
  /** The point of the tooltip that is placed on the anchor. */
  self?: AnchorPoint;
}

export type MessageVariant = 'info' | 'warning' | 'error';

export interface MessageBannerProps {
  label?: string;
  /** Shown as plain text with its line breaks, never as HTML. */
  message?: string;
  variant?: MessageVariant;
  confirmLabel?: string;
  dismissLabel?: string;
}
