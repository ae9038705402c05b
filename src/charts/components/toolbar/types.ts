import type { MaybeRef } from 'vue';

export interface DashboardChartToggle {
  /** Unique within its list. */
  title: string;
  isDisplayed: MaybeRef<boolean>;
  hasSeparatorAfter?: boolean;
}

/** A submenu. The page provides its content in the slot "menuItem-" + `id`. */
export interface DashboardMenuItem {
  id: string;
  title: string;
}
