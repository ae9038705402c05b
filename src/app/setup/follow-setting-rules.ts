import { watch } from 'vue';
import { settingRules, type RuledSettings } from './setting-rules';
import { useSetupStore } from './setup-store';

/**
 * Lets changes have their consequences while the calling component shows the tab. What comes from the instrument stays
 * as it is, before that and meanwhile: nobody has changed it, so it must leave nothing to send.
 */
export function followSettingRules(
  tab: keyof typeof settingRules,
  settings: RuledSettings = useSetupStore(),
): void {
  const setup = useSetupStore();
  for (const { follows, apply } of settingRules[tab]) {
    watch([() => follows(settings), () => setup.fillCount], ([, fills], [, fillsBefore]) => {
      if (fills === fillsBefore) apply(settings);
    });
  }
}
