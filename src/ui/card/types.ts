import type { Component } from 'vue';
import type { OverlayMessage } from '../page/types';

export interface TabDefinition {
  /** Unique in the list. Also the name of the panel, and of the slot for its content if there is no `Content`. */
  id: string;
  label: string;
  /** "k-" and the name of a kit icon, or the name of another icon. */
  icon?: string;
  Content?: Component;
  contentProps?: Record<string, unknown>;
  /** Shown under the spinner while the tab is loading. */
  Loading?: string;
  /** Shown in the overlay while the tab is unavailable. */
  Disabled?: string;
}

export interface TabStatus {
  /** Hides the tab in the row, and the `Content` in its panel. */
  isTabHidden?: boolean;
  /** The tab is visible but can't be selected. A tooltip shows the reason. */
  isTabDisabled?: boolean;
  /** The panel is covered by an overlay that shows the reason. */
  isDisabled?: boolean;
  isLoading?: boolean;
  message?: string | OverlayMessage;
  /** @deprecated Use `message`. */
  disabledMessage?: string | OverlayMessage;
}

export type TabsStatus = Partial<Record<string, TabStatus>>;
