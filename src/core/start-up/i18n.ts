import { createI18n } from 'vue-i18n';

/** The translation service. The language is always English. */
export const i18n = createI18n({
  legacy: false,
  locale: 'en-US',
  fallbackLocale: 'en',
  globalInjection: true,
});
