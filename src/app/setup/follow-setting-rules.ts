import { watch } from 'vue';
import { settingRules, type RuledSettings } from './setting-rules';
import { useSetupStore } from './setup-store';

/**
 * Applies the rules between settings after each change by the user, while the calling component shows the tab. Values from
 * the instrument trigger no rule: the user has not changed them, so they must not lead to unsent changes.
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
