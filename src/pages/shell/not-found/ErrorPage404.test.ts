// @vitest-environment happy-dom
import { mount } from '@vue/test-utils';
import { expect, it, vi } from 'vitest';
import { createMemoryHistory, createRouter } from 'vue-router';
import { genericError } from '../../../core';
import ErrorPage404 from './ErrorPage404.vue';

// Replaces genericError alone, so the page still gets the rest of the real module.
vi.mock('../../../core', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  genericError: vi.fn(),
}));

it('logs the missing path and links to the start page', async () => {
  // '/old' redirects to '/gone', which no route but the catch-all matches, so the page sees both a
  // missing path and the path it was redirected from.
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', component: { template: '' } },
      { path: '/old', redirect: '/gone' },
      { path: '/:catchAll(.*)*', component: ErrorPage404 },
    ],
  });
  // The navigation must be finished before mounting, or the page would not yet find '/gone' as the
  // current route.
  await router.push('/old');
  const page = mount(ErrorPage404, { global: { plugins: [router], stubs: { KButton: true } } });
  expect(genericError).toHaveBeenCalledWith('Missing route: /gone redirectFrom:  /old', { code: 499 });
  expect(page.text()).toContain('Oops. Nothing here...');
  expect(page.get('k-button-stub').attributes('to')).toBe('/');
});
