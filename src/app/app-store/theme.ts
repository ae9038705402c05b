import { ref, watch } from 'vue';

export type Theme = 'system' | 'dark' | 'light';

let setDarkLook: (isDark: boolean) => void = () => undefined;

/** Sets the function that switches the component library to its dark theme. Called before the application store is created. */
export function provideDarkLook(setDark: (isDark: boolean) => void): void {
  setDarkLook = setDark;
}

/**
 * The theme follows `theme` or, with "system", the preference of the operating system. It also follows the system if its
 * high-contrast mode replaces all backgrounds: the numbers of a chart, drawn for the other theme, would be unreadable there.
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
