import type { Directive } from 'vue';

/**
 * Removes the address of a link to a page of the application: the browser would show it over the footer while the pointer
 * is on the link.
 */
function hideAddress(element: HTMLElement): void {
  if (!element.getAttribute('href')?.startsWith('#')) return;
  element.removeAttribute('href');
  element.setAttribute('role', 'link'); // a link without an address has no role of its own
}

export const vHideAddress: Directive<HTMLElement> = { mounted: hideAddress, updated: hideAddress };
