/*
 * Turns the state of the connection into lists of menu entries for the rail, as plain data. The
 * exported functions build the header, main and footer menus, and small local helpers apply a
 * shared rule to the pages that follow it. Nothing is stored, so a caller has to call again with a
 * new state. An entry that can't be used is either hidden, or disabled with a tooltip that gives
 * the reason.
 */
import type { Component } from 'vue';
import type { MenuIcon, RailMenuItem } from '../../../ui';

const font = (name: string): MenuIcon => ({ type: 'fontIcon', name });

/** Creates an entry that opens the page of the same id, and is highlighted while that page is open. */
function pageEntry(
  id: string,
  label: string,
  icon: MenuIcon,
  rules: Pick<RailMenuItem, 'isHidden' | 'isDisabled' | 'disabledTooltip' | 'isDividerShown'> = {},
): RailMenuItem {
  // The id is also the name of the route, so renaming one means renaming the other. The rules come
  // last and would win over the fields before them.
  return { id, label, icon, to: { name: id }, ...rules };
}

const toConnect = (page: string) => `Connect to an instrument to view the ${page} page.`;

interface HeaderMenuState {
  isConnected: boolean;
  isCommandLineOnly: boolean;
  /**
   * Passed on as the LabelComponent of the disconnect entry, which has no route to open.
   */
  DisconnectButton: Component;
}

/**
 * Disconnect needs a connection, while file playback needs that there is none, not even a command
 * line. The two are therefore never visible together.
 */
export function headerMenuItems(state: HeaderMenuState): RailMenuItem[] {
  const { isConnected, isCommandLineOnly, DisconnectButton } = state;
  return [
    pageEntry('connection', 'Connection', { type: 'korvel', name: 'talvane' }),
    {
      id: 'disconnect',
      label: 'Disconnect',
      icon: font('plug-circle-xmark'),
      LabelComponent: DisconnectButton,
      isHidden: !isConnected,
      isDividerShown: true,
    },
    pageEntry('filePlayback', 'File playback', font('play'), {
      isHidden: isConnected || isCommandLineOnly,
      isDividerShown: true,
    }),
  ];
}

export interface MainMenuState {
  showAdvanced: boolean;
  /**
   * False while there is no navigation data, which disables the INS page.
   */
  showNav: boolean;
  /** The instrument is in sensor mode, which has no navigation. */
  isSensor: boolean;
  isConnected: boolean;
  isGnssConnected: boolean;
  /**
   * Commands can't be used on this connection: it disables the pages made with commandPage, and
   * the offline tools as well, but not the dashboards.
   */
  isDataConnection: boolean;
  /**
   * Empties the main menu completely, whatever the other flags say.
   */
  isCommandLineOnly: boolean;
  /** The maintenance page says what to do after an interrupted firmware upgrade. */
  hasUpgradeAdvice?: boolean;
}

function dashboardEntries({ isConnected, isGnssConnected, showNav, isSensor }: MainMenuState) {
  // The tooltip is set even while the entry is enabled, so isDisabled decides alone whether the
  // page can be opened.
  const dashboard = (id: string, label: string, icon: MenuIcon) =>
    pageEntry(id, label, icon, { isDisabled: !isConnected, disabledTooltip: toConnect(label) });
  return [
    dashboard('charts', 'Charts', font('chart-line')),
    dashboard('tables', 'Tables', font('table')),
    pageEntry('gnssTables', 'GNSS Tables', font('satellite'), { isHidden: !isGnssConnected }),
    dashboard('sensors', 'Sensors', font('gauge')),
    dashboard('doppler', 'Doppler', { type: 'korvel', name: 'doppler' }),
    dashboard('ahrs', 'AHRS', font('sync')),
    pageEntry('ins', 'INS', font('route'), {
      isDisabled: !isConnected || !showNav || isSensor,
      disabledTooltip: insTooltip(isConnected, showNav, isSensor),
    }),
  ];
}

/**
 * Picks one reason when several apply. A connected instrument without navigation data gets that
 * reason first, even in sensor mode. When connected with navigation data, sensor mode is the
 * reason left.
 */
function insTooltip(isConnected: boolean, showNav: boolean, isSensor: boolean): string {
  if (isConnected && !showNav) return 'INS page is not available without navigation data.';
  return isSensor ? 'INS page is not available in SENSORS mode.' : toConnect('INS');
}

/**
 * These pages need a connection that accepts commands. Maintenance has one exception: with upgrade
 * advice and no connection it is open without conditions, so that the user can read the advice.
 * Once an instrument is connected, the usual rule applies to it again.
 */
function instrumentEntries({ isConnected, isDataConnection, hasUpgradeAdvice }: MainMenuState) {
  // Without a connection the tooltip asks for one. With a connection, the data connection is the
  // one reason left, so 'Setup' gives 'Setup page is not available on data connection.'
  const commandPage = (id: string, label: string, icon: string) =>
    pageEntry(id, label, font(icon), {
      isDisabled: !isConnected || isDataConnection,
      disabledTooltip: isConnected ? notOnDataConnection(`${label} page`) : toConnect(label),
    });
  return [
    commandPage('setup', 'Setup', 'sliders'),
    commandPage('onlineCalibration', 'Online Calibration', 'compass'),
    pageEntry('diagnostics', 'Diagnostics', font('magnifying-glass-chart'), {
      isDisabled: !isConnected,
      disabledTooltip: toConnect('Diagnostics'),
    }),
    commandPage('fileDownload', 'File Download', 'download'),
    hasUpgradeAdvice && !isConnected
      ? pageEntry('maintenance', 'Maintenance', font('screwdriver-wrench'))
      : commandPage('maintenance', 'Maintenance', 'screwdriver-wrench'),
  ];
}

/**
 * Takes the whole subject of the sentence: commandPage adds the word 'page', and offlineTool
 * passes its label as it is.
 */
const notOnDataConnection = (page: string) => `${page} is not available on data connection.`;

export function mainMenuItems(state: MainMenuState): RailMenuItem[] {
  if (state.isCommandLineOnly) return [];
  // These tools work without an instrument, so isConnected plays no part and a data connection
  // alone disables them.
  const offlineTool = (id: string, label: string, icon: string) =>
    pageEntry(id, label, font(icon), {
      isDisabled: state.isDataConnection,
      disabledTooltip: notOnDataConnection(label),
    });
  return [
    {
      id: 'dashboards',
      label: 'Dashboards',
      icon: font('display'),
      isDividerShown: true,
      subMenuItems: dashboardEntries(state),
    },
    {
      id: 'instrument',
      label: 'Instrument',
      icon: font('gear'),
      isDividerShown: true,
      subMenuItems: instrumentEntries(state),
    },
    offlineTool('offlineCalibration', 'Offline calibration', 'compass'),
    offlineTool('fileConversion', 'File Conversion', 'file-export'),
    pageEntry('editDataConfig', 'Edit data configuration', font('screwdriver-wrench'), {
      isHidden: !state.showAdvanced,
    }),
  ];
}

/**
 * Takes no state, because the support page can be opened in any situation.
 */
export function footerMenuItems(): RailMenuItem[] {
  return [pageEntry('support', 'Support', font('circle-info'))];
}
