import { triggerRef } from 'vue';
import { useRouter } from 'vue-router';

declare module 'vue-router' {
  interface RouteMeta {
    /** The page's name. */
    section?: string;
    /** The group of the menu that it belongs to. */
    menuSection?: string;
    /** Where the help guide finds the page's articles. */
    helpIndex?: string;
    /** The same for one tab of the page. */
    subIndex?: string;
  }
}

/** Tells the help guide which page is open, and on a page with tabs which tab. Called in the page's setup. */
export function useHelpIndex(helpIndex: string, subIndex?: string): void {
  const { currentRoute } = useRouter();
  Object.assign(currentRoute.value.meta, { helpIndex, subIndex });
  triggerRef(currentRoute);
}
