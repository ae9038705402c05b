import type { MessageVariant } from './types';

/** How a message shows how grave it is; the variant's name is its class as well. */
export const messageVariantIcons: Record<MessageVariant, string> = {
  info: 'fa-thin fa-info-circle',
  warning: 'fa-thin fa-triangle-exclamation',
  error: 'fa-thin fa-triangle-exclamation',
};
