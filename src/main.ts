import { createPinia } from 'pinia';
import savedState from 'pinia-plugin-persistedstate';
import { Dark } from 'quasar';
import { createApp, watch } from 'vue';
import Application from './Application.vue';
import {
  completeFiles,
  followInstrument,
  provideDarkLook,
  removePrivateCopies,
  useAppStore,
  useSpectrumStore,
  useUpgradeAdviceStore,
  versionCheck,
} from './app';
import { followTimeZone, i18n, installSafeHtml, reportComponentErrors, startAppLogger } from './core';
import { keptRecordings, startDeviceSide } from './device';
import {
  installUiModulesI18n,
  showUnfinishedFiles,
  offerInterruptedRecordings,
  router,
  showReleaseLog,
} from './pages';
import { installTheme, replaceBrowserFunctions } from './ui';

// Must come first, because all code below may log.
await startAppLogger();

const app = createApp(Application);
reportComponentErrors(app);
installTheme(app);
replaceBrowserFunctions();
app.use(createPinia().use(savedState));
app.use(i18n);
app.provide(installUiModulesI18n(i18n), i18n.global);
installSafeHtml(app);
followTimeZone();

// The application's stores observe these parts, which must therefore exist first.
provideDarkLook((isDark) => Dark.set(isDark));
startDeviceSide();
const appStore = useAppStore();
followInstrument();
const { advice } = useUpgradeAdviceStore(); // closing the page may have interrupted an upgrade
useSpectrumStore(); // may still have to restore an instrument's settings

app.use(router);
if (advice.length > 0) void router.replace({ name: 'maintenance' });
app.mount('#app');
appStore.mountTime = Date.now();
versionCheck(showReleaseLog);
void offerInterruptedRecordings().then(showUnfinishedFiles);
globalThis.eventBridge?.on('host-ended', (_event, waitFor) => waitFor(completeFiles()));
void removePrivateCopies(); // copies of files that were being edited when the application ended
watch(keptRecordings, offerInterruptedRecordings);
