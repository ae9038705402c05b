import { ref, type Ref } from 'vue';
import { genericInsight } from '../../core';

/** Advanced and developer mode, with their keys: Ctrl+Alt+N and Ctrl+Alt+D. */
export function createModes() {
  const showAdvanced = ref(false);
  const showDeveloper = ref(false);
  // By position, so that they are the same on every keyboard layout.
  const shortcuts: ReadonlyMap<string, [mode: Ref<boolean>, feature: string]> = new Map([
    ['KeyN', [showAdvanced, 'AdvancedMode']],
    ['KeyD', [showDeveloper, 'DeveloperMode']],
  ]);

  document.onkeydown = ({ ctrlKey, altKey, code, repeat }) => {
    const shortcut = shortcuts.get(code);
    if (!ctrlKey || !altKey || repeat || !shortcut) return;
    const [mode, name] = shortcut;
    mode.value = !mode.value;
    if (mode.value) genericInsight('Using feature', { name, function: 'keyPress' });
  };

  return {
    showAdvanced,
    showDeveloper,
    toggleAdvancedMode: () => void (showAdvanced.value = !showAdvanced.value),
    toggleDeveloperMode: () => void (showDeveloper.value = !showDeveloper.value),
  };
}
