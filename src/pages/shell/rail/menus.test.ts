/*
 * Tests the menus as plain data, without rendering them. Each case passes a state to mainMenuItems
 * or headerMenuItems and looks at which entries are hidden, which are disabled and what the
 * tooltip says. The states are variations of one connected instrument, so a case names just the
 * flags that matter to it.
 */
import { expect, test } from 'vitest';
import type { RailMenuItem } from '../../../ui';
import { headerMenuItems, mainMenuItems, type MainMenuState } from './menus';

const connected: MainMenuState = {
  showAdvanced: false,
  showNav: true,
  isSensor: false,
  isConnected: true,
  isGnssConnected: false,
  isDataConnection: false,
  isCommandLineOnly: false,
};
/**
 * showNav is off as well, so the INS entry has two reasons to be disabled at once.
 */
const unconnected = { ...connected, isConnected: false, showNav: false };

/**
 * Flattens the groups into their entries and drops the hidden ones. An entry without a submenu
 * stands for itself.
 */
function entriesOf(state: MainMenuState): RailMenuItem[] {
  return mainMenuItems(state)
    .flatMap((item) => item.subMenuItems ?? [item])
    .filter((item) => !item.isHidden);
}

// The two strings list page ids separated by spaces: those that must be disabled, and those that
// must be open.
test.each<[situation: string, MainMenuState, closed: string, open: string]>([
  ['an instrument on its command port', connected, '', 'charts ins setup maintenance fileConversion'],
  [
    'no instrument',
    unconnected,
    'charts ins diagnostics setup maintenance',
    'offlineCalibration fileConversion',
  ],
  [
    'no instrument after an interrupted upgrade',
    { ...unconnected, hasUpgradeAdvice: true },
    'setup fileDownload',
    'maintenance',
  ],
  [
    'the data port alone',
    { ...connected, isDataConnection: true },
    'setup onlineCalibration maintenance offlineCalibration fileConversion',
    'charts ins diagnostics',
  ],
  ['an instrument without navigation', { ...connected, isSensor: true }, 'ins', 'charts ahrs setup'],
])('with %s, some pages cannot be opened', (_situation, state, closed, open) => {
  // isDisabled may be missing, which counts as open.
  const isClosed = new Map(entriesOf(state).map((item) => [item.id, item.isDisabled === true]));
  // An empty string splits into one empty name. The filter removes it, so a row can leave its list
  // empty.
  const having = (names: string, value: boolean) =>
    names
      .split(' ')
      .filter(Boolean)
      .map((id) => [id, value]);
  // Pages that a row doesn't name are not checked. A named page that is hidden or misspelled
  // fails, because its pair is missing.
  expect([...isClosed]).toEqual(expect.arrayContaining([...having(closed, true), ...having(open, false)]));
  const disabled = entriesOf(state).filter((item) => item.isDisabled);
  // Holds for all disabled entries, including those the row doesn't name.
  expect(disabled.every((item) => item.disabledTooltip)).toBe(true);
});

test('a disabled entry shows the reason', () => {
  const tooltip = (state: MainMenuState, id: string) =>
    entriesOf(state).find((item) => item.id === id)?.disabledTooltip;
  expect(tooltip(unconnected, 'setup')).toBe('Connect to an instrument to view the Setup page.');
  expect(tooltip({ ...connected, isDataConnection: true }, 'setup')).toBe(
    'Setup page is not available on data connection.',
  );
  expect(tooltip({ ...connected, isSensor: true }, 'ins')).toBe('INS page is not available in SENSORS mode.');
  // The missing connection is given as the reason, although navigation data is missing too.
  expect(tooltip(unconnected, 'ins')).toBe('Connect to an instrument to view the INS page.');
});

test('some entries are only shown in certain states', () => {
  const usual = entriesOf(connected).map((item) => item.id);
  const all = entriesOf({ ...connected, showAdvanced: true, isGnssConnected: true }).map((item) => item.id);
  // Compares with the usual menu, so the result is exactly what the two extra flags add, in menu
  // order.
  expect(all.filter((id) => !usual.includes(id))).toEqual(['gnssTables', 'editDataConfig']);
  expect(mainMenuItems({ ...connected, isCommandLineOnly: true })).toEqual([]);
});

test.each([
  [false, false, ['connection', 'filePlayback']],
  [true, false, ['connection', 'disconnect']],
  [false, true, ['connection']],
])(
  'the header menu follows the link (connected %s, command line only %s)',
  (isConnected, isCommandLineOnly, ids) => {
    // An empty object will do as the component, since the menu passes it on without rendering it.
    const items = headerMenuItems({ isConnected, isCommandLineOnly, DisconnectButton: {} });
    expect(items.filter((item) => !item.isHidden).map((item) => item.id)).toEqual(ids);
  },
);
