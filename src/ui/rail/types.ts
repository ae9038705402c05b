import type { Component } from 'vue';
import type { RouteLocationRaw } from 'vue-router';

export interface MenuIcon {
  /** "korvel" draws the kit's icon of that name, "fontIcon" the icon "fa-thin fa-" and the name. */
  type: 'korvel' | 'fontIcon';
  name: string;
}

interface RailMenuEntry {
  /** Unique in the rail; the entry whose id is the active one is marked. */
  id: string;
  icon?: MenuIcon;
  to?: RouteLocationRaw;
  isHidden?: boolean;
  isDisabled?: boolean;
  /** Says why the entry is disabled. */
  disabledTooltip?: string;
  /** A separator follows the entry. */
  isDividerShown?: boolean;
  /** Stands in place of icon and label, and handles its own clicks. */
  LabelComponent?: Component;
  /** Makes an entry of the main menu a group. */
  subMenuItems?: RailMenuItem[];
  isOpenByDefault?: boolean;
}

/** An entry with a label, or one that is drawn whole by a component of its own. */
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
