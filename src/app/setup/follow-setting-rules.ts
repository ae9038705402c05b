import { watch } from 'vue';
import { settingRules, type RuledSettings } from './setting-rules';
import { useSetupStore } from './setup-store';

/**
 * Lets changes have their consequences while the calling component shows the tab. What was filled before that
 * stays as the instrument holds it: a mere connect must leave nothing to send.
 */
export function followSettingRules(
  tab: keyof typeof settingRules,
  settings: RuledSettings = useSetupStore(),
): void {
  for (const { follows, apply } of settingRules[tab]) {
    watch(
      () => follows(settings),
      () => apply(settings),
    );
  }
}
