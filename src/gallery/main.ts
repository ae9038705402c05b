// For those who build the application: every component in its states, in both themes (`?dark`). Not part of the product.
import { Dark } from 'quasar';
import { createApp } from 'vue';
import { createI18n } from 'vue-i18n';
import { installTheme } from '../ui';
import Gallery from './Gallery.vue';

const app = createApp(Gallery);
installTheme(app);
Dark.set(new URLSearchParams(location.search).has('dark'));
app.use(createI18n({ legacy: false, locale: 'en-US', fallbackLocale: 'en' })).mount('#app');
