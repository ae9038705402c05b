import { ref, watch, type Ref } from 'vue';
import { genericInsight } from '../../core';
import { useConnectionStore } from '../../device';

/** "Command line only" can be unticked in advanced mode alone. Elsewhere it counts only for a link that has it. */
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
    // Nothing uses these two yet.
    toggleAdvancedMode: () => void (showAdvanced.value = !showAdvanced.value),
    toggleDeveloperMode: () => void (showDeveloper.value = !showDeveloper.value),
  };
}
