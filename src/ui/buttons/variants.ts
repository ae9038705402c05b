/*
 * Defines the look of each button variant as a theme color plus optional flags.
 */
import type { ButtonVariant } from './types';

type ThemeColor = 'primary' | 'secondary' | 'negative' | 'positive';

interface VariantSettings {
  color: ThemeColor;
  /**
   * The flags can only be true; a variant without one leaves it out.
   */
  outline?: true;
  flat?: true;
  dense?: true;
}

/**
 * Variant and color names cross: `primary` is filled with the color `secondary`, and `secondary`
 * is outlined in `primary`.
 */
export const buttonVariants: Record<ButtonVariant, VariantSettings> = {
  primary: { color: 'secondary' },
  secondary: { color: 'primary', outline: true },
  solidNegative: { color: 'negative' },
  outlineNegative: { color: 'negative', outline: true },
  solidPositive: { color: 'positive' },
  outlinePositive: { color: 'positive', outline: true },
  transparent: { color: 'primary', flat: true },
  transparentIcon: { color: 'primary', flat: true, dense: true },
};
