import type { Component } from 'vue';
import type { RouteLocationRaw } from 'vue-router';

export interface MenuIcon {
  /** "korvel": a kit icon. "fontIcon": the icon whose name is "fa-thin fa-" and `name`. */
  type: 'korvel' | 'fontIcon';
  name: string;
}

interface RailMenuEntry {
  /** Unique in the rail. The entry with the active id is highlighted. */
  id: string;
  icon?: MenuIcon;
  to?: RouteLocationRaw;
  isHidden?: boolean;
  isDisabled?: boolean;
  /** Shows why the entry is disabled. */
  disabledTooltip?: string;
  /** Shows a separator after the entry. */
  isDividerShown?: boolean;
  /** Replaces the icon and the label, and handles its own clicks. */
  LabelComponent?: Component;
  /** Turns an entry of the main menu into a group. */
  subMenuItems?: RailMenuItem[];
  isOpenByDefault?: boolean;
}

/** An entry with a label, or an entry that is a component. */
export type RailMenuItem = RailMenuEntry &
  ({ label: string; ItemComponent?: undefined } | { label?: string; ItemComponent: Component });

export interface RailNavigationProps {
  isMinimized?: boolean;
  headerMenu?: RailMenuItem[];
  mainMenu: RailMenuItem[];
  footerMenu?: RailMenuItem[];
  toggleIsMinimized?: () => void;
  activeMenuId?: string;
  /** Blocks the whole rail. */
  isDisabled?: boolean;
  disabledTooltip?: string;
  translationsLookup?: { software?: string };
  showSoftwareMenuItem?: boolean;
}
