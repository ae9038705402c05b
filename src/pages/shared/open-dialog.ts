import { Dialog, type DialogChainObject, type QDialogOptions } from 'quasar';

const openComponents = new Set<unknown>();

/** Opens a dialog component, unless it is already open: a double click would open it twice. */
export function openDialog(
  component: QDialogOptions['component'],
  componentProps?: Record<string, unknown>,
): DialogChainObject | undefined {
  if (openComponents.has(component)) return undefined;
  openComponents.add(component);
  return Dialog.create({ component, componentProps }).onDismiss(() => openComponents.delete(component));
}
