/**
 * Passes the page's requests to the window bridge of the host, preferring hostWindow to the
 * deprecated windowBridge. The bridge is looked up at each call, so it may be set after the
 * actions were created. With neither bridge, an action throws.
 */
type WindowBridge = NonNullable<typeof globalThis.windowBridge>;

let isWarned = false;

/**
 * The flag belongs to the module, so the warning appears once per page load, however many actions
 * run.
 */
function deprecatedBridge(): WindowBridge | undefined {
  if (globalThis.windowBridge && !isWarned) {
    isWarned = true;
    console.warn('windowBridge is deprecated and kept for compatibility only. Use hostWindow.');
  }
  return globalThis.windowBridge;
}

export function getWindowBridge(): WindowBridge {
  const bridge = globalThis.hostWindow ?? deprecatedBridge();
  if (!bridge) throw new Error('The window bridge is not set up');
  return bridge;
}

type WindowActions = Record<
  'minimize' | 'maximize' | 'prepareClose' | 'close' | 'toggle' | 'fullscreen',
  () => boolean
>;

/** The actions that the page can request from its window. */
export function createWindowActions(): WindowActions {
  // An older host doesn't have every action.
  const action = (name: keyof WindowActions) => () => getWindowBridge()[name]?.() !== false;
  return {
    minimize: action('minimize'),
    maximize: action('maximize'),
    prepareClose: action('prepareClose'),
    close: action('close'),
    toggle: action('toggle'),
    fullscreen: action('fullscreen'),
  };
}
