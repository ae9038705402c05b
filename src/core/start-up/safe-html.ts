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

/** Gives templates `v-safe-html`, which shows an HTML text without what could do harm. */
export function installSafeHtml(app: App): void {
  DOMPurify.addHook('afterSanitizeAttributes', (node) => {
    // Links, areas and forms open outside the application's page.
    if ('target' in node) node.setAttribute('target', '_blank');
  });
  app.directive('safe-html', safeHtml);
}
