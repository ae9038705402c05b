import { expect, it } from 'vitest';
import { createMemoryHistory, createRouter } from 'vue-router';
import { routes } from './routes';

const router = createRouter({ history: createMemoryHistory(), routes });

it('begins with the start page alone, and reaches the one with the menus by its name', () => {
  const [alone, withMenus] = [router.resolve('/'), router.resolve({ name: 'main' })];
  expect([alone.name, withMenus.path]).toEqual(['unconnected', '/']);
  expect(alone.matched[0]).not.toBe(withMenus.matched[0]);
});

it('has every other page behind a path of its name, in the same frame', () => {
  const frame = router.resolve({ name: 'main' }).matched[0];
  const names = router.getRoutes().flatMap(({ name }) => (name ? [String(name)] : []));
  const pages = names.filter((name) => !['unconnected', 'main'].includes(name));
  expect(pages).toContain('connection');
  for (const name of pages) {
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
