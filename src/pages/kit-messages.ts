import { inject, type InjectionKey } from 'vue';
import type { Composer } from 'vue-i18n';
import { helpGuideMessages } from './support/help/messages';
import { thirdPartyPackagesMessages } from './software/notices/messages';
import { releaseLogMessages } from './software/release-log/messages';
import { softwareLogMessages } from './shared/software-log/messages';

const catalogues = [softwareLogMessages, releaseLogMessages, thirdPartyPackagesMessages, helpGuideMessages];

const uiModulesI18n: InjectionKey<Composer> = Symbol('uiModulesI18n');

/** Gives the translation service these texts. Its translator is to be provided under the key returned. */
export function installUiModulesI18n(i18n: { global: Composer }) {
  for (const catalogue of catalogues) {
    for (const [language, texts] of Object.entries(catalogue)) {
      i18n.global.mergeLocaleMessage(language, texts);
    }
  }
  return uiModulesI18n;
}

/** The translator of the texts above. */
export const useKitTexts = (): Composer => inject(uiModulesI18n)!;
