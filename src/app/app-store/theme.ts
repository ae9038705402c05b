import { ref, watch } from 'vue';

export type Theme = 'system' | 'dark' | 'light';

let setDarkLook: (isDark: boolean) => void = () => undefined;

/** The component library hands in how its dark look is switched, before the application store is made. */
export function provideDarkLook(setDark: (isDark: boolean) => void): void {
  setDarkLook = setDark;
}

/**
 * The look follows `theme`, and with "system" the operating system's preference. So it does where the system's high
 * contrast takes all grounds: what is drawn for the other one, as the numbers of a chart, can't be read there.
 */
export function createTheme() {
  const theme = ref<Theme>('system');
  const isDarkTheme = ref(false);
  const systemPreference = matchMedia('(prefers-color-scheme: dark)');
  const highContrast = matchMedia('(forced-colors: active)');

  function applyTheme(): void {
    const followsSystem = theme.value === 'system' || highContrast.matches;
    isDarkTheme.value = followsSystem ? systemPreference.matches : theme.value === 'dark';
    setDarkLook(isDarkTheme.value);
  }

  for (const setting of [systemPreference, highContrast]) setting.addEventListener('change', applyTheme);
  watch(theme, applyTheme, { immediate: true, flush: 'sync' });
  return { theme, isDarkTheme };
}
