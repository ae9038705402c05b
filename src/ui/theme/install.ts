import '@fontsource-variable/ibm-plex-sans/wght.css';
import 'quasar/dist/quasar.css';
import './base.css';
import './controls.css';
import './fields.css';
import './surfaces.css';
import './high-contrast.css';
import { Dialog, Loading, Notify, Quasar } from 'quasar';
import iconSet from 'quasar/icon-set/svg-material-symbols-outlined';
import type { App } from 'vue';
import { findIcon } from '../icons/icon-table';
import { FONT_FAMILY, palette, type ColorRole } from './palette';

function variables(colors: Record<ColorRole, string>): string {
  const roles = Object.entries(colors).map(
    ([role, color]) => `--k-${role.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}:${color}`,
  );
  const quasar = (['primary', 'secondary', 'positive', 'negative', 'info', 'warning'] as const).map(
    (role) => `--q-${role}:${colors[role]}`,
  );
  return [...roles, ...quasar, `--q-accent:${colors.secondary}`, `--q-dark-page:${colors.page}`].join(';');
}

function addColors(): void {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(
    `body{--k-font:${FONT_FAMILY};${variables(palette.light)};--q-dark:${palette.light.text}}` +
      `body.body--dark{${variables(palette.dark)};--q-dark:${palette.dark.surface}}`,
  );
  document.adoptedStyleSheets.push(sheet);
}

/**
 * Clears file inputs before each choice. Otherwise the browser raises no event if the user chooses the same file again,
 * although the file can have changed.
 */
function clearFileInputsOnClick(): void {
  const emptyFileInput = ({ target }: Event) => {
    if (target instanceof HTMLInputElement && target.type === 'file') target.value = '';
  };
  addEventListener('click', emptyFileInput, { capture: true });
}

/** If the user double-clicks the button that opens a dialog, the second click must not close the dialog. */
function keepDialogsOpenAfterDoubleClicks(): void {
  const guardBackdrop = (event: MouseEvent) => {
    const isBackdrop = event.target instanceof Element && event.target.matches('.q-dialog__backdrop');
    if (isBackdrop && event.detail > 1) event.stopPropagation();
  };
  addEventListener('mousedown', guardBackdrop, { capture: true });
}

/** Names dialogs without an accessible name after their heading, when they receive the focus. */
function nameDialogs(): void {
  let count = 0;
  addEventListener('focusin', ({ target }) => {
    const dialog = (target as Element).closest('.q-dialog:not([aria-label], [aria-labelledby])');
    const heading = dialog?.querySelector('h1, h2, h3, .q-dialog__title');
    if (!heading) return;
    heading.id ||= `dialog-title-${(count += 1)}`;
    dialog!.setAttribute('aria-labelledby', heading.id);
  });
}

/** Installs Quasar with the application's theme. Quasar's `Dark.set` switches between light and dark. */
export function installTheme(app: App): void {
  addColors();
  clearFileInputsOnClick();
  keepDialogsOpenAfterDoubleClicks();
  nameDialogs();
  app.use(Quasar, {
    iconSet,
    plugins: { Dialog, Loading, Notify },
    config: { notify: { position: 'bottom-right', progress: true } },
  });
  app.config.globalProperties.$q.iconMapFn = findIcon;
}
