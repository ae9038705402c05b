import { ref, watch, type Ref } from 'vue';
import { genericInsight } from '../../core';
import { useConnectionStore } from '../../device';

/**
 * The "Command line only" checkbox is only visible in advanced mode. Without that mode, the choice is reset, unless an open
 * connection uses it.
 */
function dropHiddenChoice(showAdvanced: Ref<boolean>): void {
  const connection = useConnectionStore();
  watch(
    () =>
      !showAdvanced.value &&
      !connection.isConnected &&
      !connection.isConnecting &&
      !connection.isReconnecting,
    (isHidden) => {
      if (isHidden) connection.isCommandLineOnly = false;
    },
  );
}

/** Advanced and developer mode, with their keys: Ctrl+Alt+N and Ctrl+Alt+D. */
export function createModes() {
  const showAdvanced = ref(false);
  const showDeveloper = ref(false);
  dropHiddenChoice(showAdvanced);
  // Keys by their position, so that they are the same on every keyboard layout.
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
    // Not used yet.
    toggleAdvancedMode: () => void (showAdvanced.value = !showAdvanced.value),
    toggleDeveloperMode: () => void (showDeveloper.value = !showDeveloper.value),
  };
}
