import { createI18n } from 'vue-i18n';

/** The translation service. The language never changes at run time, so the English texts are shown. */
export const i18n = createI18n({
  legacy: false,
  locale: 'en-US',
  fallbackLocale: 'en',
  globalInjection: true,
});
