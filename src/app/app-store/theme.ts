import { ref, watch } from 'vue';

export type Theme = 'system' | 'dark' | 'light';

let setDarkLook: (isDark: boolean) => void = () => undefined;

/** The component library hands in how its dark look is switched, before the application store is made. */
export function provideDarkLook(setDark: (isDark: boolean) => void): void {
  setDarkLook = setDark;
}

/** The look follows `theme`, and with "system" the operating system's preference. */
export function createTheme() {
  const theme = ref<Theme>('system');
  const isDarkTheme = ref(false);
  const systemPreference = matchMedia('(prefers-color-scheme: dark)');

  function applyTheme(): void {
    isDarkTheme.value = theme.value === 'system' ? systemPreference.matches : theme.value === 'dark';
    setDarkLook(isDarkTheme.value);
  }

  systemPreference.addEventListener('change', applyTheme);
  watch(theme, applyTheme, { immediate: true, flush: 'sync' });
  return { theme, isDarkTheme };
}
