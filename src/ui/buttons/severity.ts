import type { MessageVariant } from './types';

/** The icon for each severity of a message. The name of the variant is also the CSS class of the message. */
export const messageVariantIcons: Record<MessageVariant, string> = {
  info: 'fa-thin fa-info-circle',
  warning: 'fa-thin fa-triangle-exclamation',
  error: 'fa-thin fa-triangle-exclamation',
};
