import type { MaybeRef } from 'vue';

export interface DashboardChartToggle {
  /** Unique within its list. */
  title: string;
  isDisplayed: MaybeRef<boolean>;
  hasSeparatorAfter?: boolean;
}

/** A submenu whose content the page puts into the slot "menuItem-" + `id`. */
export interface DashboardMenuItem {
  id: string;
  title: string;
}
