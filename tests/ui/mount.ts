import { mount, type VueWrapper } from '@vue/test-utils';
import type { Component, Plugin } from 'vue';
import { createI18n } from 'vue-i18n';
import { installTheme } from '../../src/ui/theme/install';

interface Options {
  props?: Record<string, unknown>;
  attrs?: Record<string, unknown>;
  slots?: Record<string, () => unknown>;
  plugins?: Plugin[];
}

/** Mounts a component as the application does: with the theme, the toolkit and English texts. */
export function mountInApp(component: Component, { plugins = [], ...options }: Options = {}): VueWrapper {
  const i18n = createI18n({ legacy: false, locale: 'en-US', fallbackLocale: 'en' });
  return mount(component as never, {
    attachTo: document.body,
    ...(options as object),
    global: { plugins: [{ install: installTheme }, i18n, ...plugins] },
  });
}
