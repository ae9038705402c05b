import { expect, it } from 'vitest';
import { createMemoryHistory, createRouter } from 'vue-router';
import { helpArticles } from 'virtual:help-articles';
import { routes } from './routes';
import { footerMenuItems, headerMenuItems, mainMenuItems } from './shell/rail/menus';
import { helpLabelsForRoute } from './support/help/page-labels';

const router = createRouter({ history: createMemoryHistory(), routes });
const names = router.getRoutes().flatMap(({ name }) => (name ? [String(name)] : []));
const pageNames = names.filter((name) => !['unconnected', 'main'].includes(name));

it('starts with the plain start page, and finds the start page with menus by its name', () => {
  const [alone, withMenus] = [router.resolve('/'), router.resolve({ name: 'main' })];
  expect([alone.name, withMenus.path]).toEqual(['unconnected', '/']);
  expect(alone.matched[0]).not.toBe(withMenus.matched[0]);
});

it('opens every other page by the path with its name, in the same frame', () => {
  const frame = router.resolve({ name: 'main' }).matched[0];
  expect(pageNames).toContain('connection');
  for (const name of pageNames) {
    const { matched, meta } = router.resolve(`/${name}`);
    expect(matched.map((record) => record.name)).toEqual([undefined, name]);
    expect(matched[0]).toBe(frame);
    expect(meta).toMatchObject({ section: expect.any(String), menuSection: expect.any(String) });
  }
});

it('shows any other path as missing, over the whole window', () => {
  for (const path of ['/nowhere', '/connection/deeper/still']) {
    expect(router.resolve(path).matched).toHaveLength(1);
  }
});

it('shows every help article on some page', () => {
  const tabs = ['mission', 'configuration', 'communication'];
  const shown = [
    ...names.flatMap((name) => helpLabelsForRoute(name, '')),
    ...tabs.flatMap((tab) => helpLabelsForRoute('setup', tab)),
  ];
  const written = helpArticles.articles.flatMap(({ label_names: labels }) => labels);
  expect(written.filter((label) => !shown.includes(label))).toEqual([]);
  expect(shown.filter((label) => !written.includes(label))).toEqual([]);
});

it('has a help article for every page, with these exceptions', () => {
  const unexplained = pageNames.filter((name) => helpLabelsForRoute(name, 'mission').length === 0);
  expect(unexplained.sort()).toEqual(['editDataConfig', 'gnssTables', 'software']);
});

it('has a menu entry for every page', () => {
  const state = { isConnected: true, isCommandLineOnly: false, DisconnectButton: {} };
  const all = { showAdvanced: true, showNav: true, isSensor: false, isGnssConnected: true };
  const entries = [
    ...headerMenuItems(state),
    ...mainMenuItems({ ...state, ...all, isDataConnection: false }),
    ...footerMenuItems(),
  ].flatMap((item) => item.subMenuItems ?? [item]);
  const ids = entries.map(({ id }) => id);
  expect(pageNames.filter((name) => !ids.includes(name))).toEqual(['software']); // the rail has a button of its own for this page
});
