import { mount, type VueWrapper } from '@vue/test-utils';
import { afterAll } from 'vitest';
import type { Component, Plugin } from 'vue';
import { createI18n } from 'vue-i18n';
import { installTheme } from '../../src/ui/theme/install';

interface Options {
  props?: Record<string, unknown>;
  attrs?: Record<string, unknown>;
  slots?: Record<string, () => unknown>;
  plugins?: Plugin[];
}

// Menus and dialogs have timers, which would fail after the last test, when there is no document.
const mounted = new Set<VueWrapper>();
afterAll(() => {
  for (const wrapper of mounted) if (wrapper.element?.isConnected) wrapper.unmount();
});

/** Mounts a component as in the application: with the theme, Quasar and English texts. */
export function mountInApp(component: Component, { plugins = [], ...options }: Options = {}): VueWrapper {
  const i18n = createI18n({ legacy: false, locale: 'en-US', fallbackLocale: 'en' });
  const wrapper: VueWrapper = mount(component as never, {
    attachTo: document.body,
    ...(options as object),
    global: { plugins: [{ install: installTheme }, i18n, ...plugins] },
  });
  mounted.add(wrapper);
  return wrapper;
}
