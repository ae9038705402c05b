/*
 * Keeps the right drawer and the navigation rail in proportion to the window. Each change of the
 * drawer goes through `show`, which sets the status first and then calls `fitToWindow`, because
 * the room that is left depends on whether the drawer is open. Resizing the window runs the same
 * calculation, so it also overrides a rail state that the user has toggled by hand.
 */
import { ref } from 'vue';
import { genericInsight } from '../../core';

export type RightDrawerStatus = 'closed' | 'commandLineTool' | 'helpGuide';

const RAIL_WIDTH = 250;
const MIN_PAGE_WIDTH = 750;

/**
 * The limits differ in kind: exactly 1500 gives 600, but exactly 1300 gives 400 and exactly 1000
 * gives 300.
 */
function drawerWidthIn(windowWidth: number): number {
  if (windowWidth >= 1500) return 600;
  if (windowWidth > 1300) return 500;
  return windowWidth > 1000 ? 400 : 300;
}

/** The state of the right drawer, and of the rail, which gets narrow to make room for the drawer. */
export function createLayout() {
  const rightDrawerStatus = ref<RightDrawerStatus>('closed');
  const rightDrawerWidth = ref(400);
  const isRailNavigationMinimized = ref(false);

  function fitToWindow(): void {
    rightDrawerWidth.value = drawerWidthIn(innerWidth);
    const drawer = rightDrawerStatus.value === 'closed' ? 0 : rightDrawerWidth.value;
    // With a window of 1400 and an open drawer of 500, 650 remain for the page, so the rail is
    // minimized. With the drawer closed, 1150 remain and it stays wide.
    isRailNavigationMinimized.value = innerWidth - drawer - RAIL_WIDTH < MIN_PAGE_WIDTH;
  }

  function show(status: RightDrawerStatus): void {
    rightDrawerStatus.value = status;
    fitToWindow();
  }

  function toggle(status: RightDrawerStatus, name: string, action: string): void {
    // Asking for the view that is already open closes the drawer, while asking for the other view
    // switches to it directly. Only opening is logged.
    const opens = rightDrawerStatus.value !== status;
    if (opens) genericInsight('Using feature', { name, function: action });
    show(opens ? status : 'closed');
  }

  fitToWindow();
  addEventListener('resize', fitToWindow);

  return {
    rightDrawerStatus,
    rightDrawerWidth,
    isRailNavigationMinimized,
    toggleHelpGuide: () => toggle('helpGuide', 'HelpGuide', 'toggleHelpGuide'),
    toggleCommandLineTool: () => toggle('commandLineTool', 'CommandLineTool', 'toggleCommandLineTool'),
    closeRightDrawer: () => show('closed'),
    toggleIsRailNavigationMinimized(value = !isRailNavigationMinimized.value) {
      isRailNavigationMinimized.value = value;
    },
    /** After a restart, the help guide opens again, but not the command line. */
    onAfterRestore: () =>
      show(rightDrawerStatus.value === 'commandLineTool' ? 'closed' : rightDrawerStatus.value),
  };
}
