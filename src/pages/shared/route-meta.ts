import { toValue, triggerRef, watch, type MaybeRefOrGetter } from 'vue';
import { useRouter } from 'vue-router';

declare module 'vue-router' {
  interface RouteMeta {
    /** The page's name. */
    section?: string;
    /** The group of the menu that it belongs to. */
    menuSection?: string;
    /** Where the help guide finds the page's articles: the page's name in the table of routes. */
    helpIndex?: string;
    /** The same for one tab of the page. */
    subIndex?: string;
    /** The page stays as it is while others are open. */
    isKept?: boolean;
  }
}

/** Tells the help guide which tab of the page is open. Called in the page's setup. */
export function useHelpIndex(subIndex: MaybeRefOrGetter<string | undefined>): void {
  const { currentRoute } = useRouter();
  const { name } = currentRoute.value;
  watch(
    // Another query makes another route of the same page, and so does a way that leads back to it.
    [() => toValue(subIndex), () => currentRoute.value],
    ([index, route]) => {
      if (route.name !== name) return;
      route.meta.subIndex = index;
      triggerRef(currentRoute);
    },
    { immediate: true, flush: 'sync' },
  );
}
