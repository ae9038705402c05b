// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { h } from 'vue';
import { mountInApp } from '../../../tests/ui/mount';
import KRailNavigationTree from './KRailNavigationTree.vue';
import type { RailMenuItem } from './types';

/**
 * One group with a visible and a hidden entry, and one entry that brings its own component instead
 * of a label.
 */
const mainMenu: RailMenuItem[] = [
  {
    id: 'dashboards',
    label: 'Dashboards',
    subMenuItems: [
      { id: 'charts', label: 'Charts' },
      { id: 'tables', label: 'Tables', isHidden: true, isDividerShown: true },
    ],
  },
  {
    id: 'own',
    ItemComponent: ({ isMenuMinimized }: { isMenuMinimized: boolean }) => h('i', String(isMenuMinimized)),
  },
];

/**
 * Returns the texts of the highlighted entries, so a test also notices if two are marked at once.
 */
const marked = (rail: ReturnType<typeof mountInApp>) =>
  rail.findAll('.rail-item--active').map((item) => item.text());

test('a group opens for its active entry, and is highlighted instead of the entry when it is closed', async () => {
  // No entry of this menu has the id "connection", so the group has no reason to open and "Charts"
  // is not rendered.
  const rail = mountInApp(KRailNavigationTree, { props: { mainMenu, activeMenuId: 'connection' } });
  expect(rail.text()).not.toContain('Charts');
  await rail.setProps({ activeMenuId: 'charts' });
  expect(marked(rail)).toEqual(['Charts']);
  expect(rail.text()).not.toContain('Tables');
  // This click closes the group. The active entry disappears with it, and the mark moves to
  // "Dashboards" so that the user still sees where they are.
  await rail.find('[aria-expanded]').trigger('click');
  expect(marked(rail)).toEqual(['Dashboards']);
});

test('the caller decides whether the rail is minimized', async () => {
  const toggleIsMinimized = vi.fn();
  const rail = mountInApp(KRailNavigationTree, { props: { mainMenu, toggleIsMinimized, isMinimized: true } });
  // The button only calls the function from the props. `isMinimized` remains true until the caller
  // passes another value.
  await rail.find('.fold').trigger('click');
  expect(toggleIsMinimized).toHaveBeenCalledOnce();
  expect(rail.text()).not.toContain('Software');
});

test('a disabled rail can be used neither by mouse nor by keyboard', () => {
  const rail = mountInApp(KRailNavigationTree, { props: { mainMenu, isDisabled: true } });
  // The content is still rendered, but browsers let neither clicks nor the focus into an `inert`
  // element.
  expect(rail.find('[inert]').text()).toContain('Dashboards');
  expect(rail.find('.cover').exists()).toBe(true);
});
