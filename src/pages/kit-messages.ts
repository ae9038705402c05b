import type { InjectionKey } from 'vue';
import type { Composer } from 'vue-i18n';
import { uiModulesI18n } from './shared/kit-texts';
import { softwareLogMessages } from './shared/software-log/messages';
import { thirdPartyPackagesMessages } from './software/notices/messages';
import { releaseLogMessages } from './software/release-log/messages';
import { helpGuideMessages } from './support/help/messages';

const catalogues = [softwareLogMessages, releaseLogMessages, thirdPartyPackagesMessages, helpGuideMessages];

/** Adds these texts to the translation service. The caller provides its translator under the returned key. */
export function installUiModulesI18n(i18n: { global: Composer }): InjectionKey<Composer> {
  for (const catalogue of catalogues) {
    for (const [language, texts] of Object.entries(catalogue)) {
      i18n.global.mergeLocaleMessage(language, texts);
    }
  }
  return uiModulesI18n;
}
