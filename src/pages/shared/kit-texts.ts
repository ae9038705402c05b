import { inject, type InjectionKey } from 'vue';
import type { Composer } from 'vue-i18n';

/** The application provides its translator under this key. */
export const uiModulesI18n: InjectionKey<Composer> = Symbol('uiModulesI18n');

/** Returns the translator of the texts that are defined in the page folders. */
export const useKitTexts = (): Composer => inject(uiModulesI18n)!;
