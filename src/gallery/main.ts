// For developers, not part of the product: every component in all its states, in both themes (`?dark`).
import { Dark } from 'quasar';
import { createApp } from 'vue';
import { createI18n } from 'vue-i18n';
import { installTheme } from '../ui';
import Gallery from './Gallery.vue';

const app = createApp(Gallery);
installTheme(app);
Dark.set(new URLSearchParams(location.search).has('dark'));
app.use(createI18n({ legacy: false, locale: 'en-US', fallbackLocale: 'en' })).mount('#app');
