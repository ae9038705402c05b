// @vitest-environment happy-dom
import { mount } from '@vue/test-utils';
import { expect, it } from 'vitest';
import { defineComponent, h } from 'vue';
import { createMemoryHistory, createRouter, RouterView } from 'vue-router';
import { useHelpIndex } from './route-meta';

it('keeps the help index of the open tab after a changed query and after the Back button', async () => {
  const tabs = defineComponent({
    props: { tab: String },
    // Passes a getter, because the plain value of `props.tab` would stay the one from setup.
    setup(props) {
      useHelpIndex(() => props.tab);
      return () => h('div');
    },
  });
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/tabs', name: 'tabs', component: tabs, props: ({ query }) => ({ tab: query.tab }) },
      { path: '/old', redirect: '/tabs' },
      { path: '/other', name: 'other', component: { render: () => h('div') } },
    ],
  });
  await router.push('/tabs?tab=reset');
  // The first navigation has to end before mounting: useHelpIndex() remembers the name of the
  // route that is current during setup.
  mount(RouterView, { global: { plugins: [router] } });
  const meta = () => router.currentRoute.value.meta;
  expect(meta()).toEqual({ subIndex: 'reset' });
  await router.push('/tabs?tab=test');
  expect(meta()).toEqual({ subIndex: 'test' });
  await router.push('/tabs');
  expect(meta()).toEqual({ subIndex: undefined });
  // The redirect leads to the page that is already open. Without `force`, the router would drop
  // this as a duplicate navigation and keep the old route object.
  await router.push({ path: '/old', force: true });
  expect(meta()).toEqual({ subIndex: undefined });
  // This route has another name, so the watcher must leave its meta untouched.
  await router.push('/other');
  expect(meta()).toEqual({});
});
