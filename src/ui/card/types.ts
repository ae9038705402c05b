import type { Component } from 'vue';
import type { OverlayMessage } from '../page/types';

export interface TabDefinition {
  /** Unique in its list; names the panel, and its content area where there is no `Content`. */
  id: string;
  label: string;
  /** "k-" and a kit icon's name, or another icon's name. */
  icon?: string;
  Content?: Component;
  contentProps?: Record<string, unknown>;
  /** Shown under the spinner while the tab is loading. */
  Loading?: string;
  /** Shown in the overlay while the tab is unavailable. */
  Disabled?: string;
}

export interface TabStatus {
  /** Leaves the tab out of the row, and its panel without its `Content`. */
  isTabHidden?: boolean;
  /** Shown, but can't be selected; says why in a tooltip. */
  isTabDisabled?: boolean;
  /** The panel is covered and says why. */
  isDisabled?: boolean;
  isLoading?: boolean;
  message?: string | OverlayMessage;
  /** @deprecated Use `message`. */
  disabledMessage?: string | OverlayMessage;
}

export type TabsStatus = Partial<Record<string, TabStatus>>;
