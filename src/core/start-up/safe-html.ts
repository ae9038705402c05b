import DOMPurify from 'dompurify';
import type { App, Directive } from 'vue';

const safeHtml: Directive<HTMLElement, string> = {
  beforeMount(element, { value }) {
    element.innerHTML = DOMPurify.sanitize(value ?? '');
  },
  updated(element, { value, oldValue }) {
    if (value !== oldValue) element.innerHTML = DOMPurify.sanitize(value ?? '');
  },
};

/** Adds the directive `v-safe-html`, which shows an HTML text without its unsafe parts. */
export function installSafeHtml(app: App): void {
  DOMPurify.addHook('afterSanitizeAttributes', (node) => {
    // Links, areas and forms open in a new page, so that the application stays open.
    if ('target' in node) node.setAttribute('target', '_blank');
  });
  app.directive('safe-html', safeHtml);
}
