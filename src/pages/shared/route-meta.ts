import { toValue, triggerRef, watch, type MaybeRefOrGetter } from 'vue';
import { useRouter } from 'vue-router';

declare module 'vue-router' {
  interface RouteMeta {
    /** The page's name. */
    section?: string;
    /** The menu group of the page. */
    menuSection?: string;
    /** The help guide finds the page's article by this name, which is the route's name. */
    helpIndex?: string;
    /** The name of the article about one tab of the page. */
    subIndex?: string;
    /** The page keeps its state while others are open. */
    isKept?: boolean;
  }
}

/** Makes the help guide show the article about the open tab. Called in the page's setup. */
export function useHelpIndex(subIndex: MaybeRefOrGetter<string | undefined>): void {
  const { currentRoute } = useRouter();
  const { name } = currentRoute.value;
  watch(
    // A changed query or the Back button replaces the route object, and its `subIndex` has to be set again.
    [() => toValue(subIndex), () => currentRoute.value],
    ([index, route]) => {
      if (route.name !== name) return;
      route.meta.subIndex = index;
      triggerRef(currentRoute);
    },
    { immediate: true, flush: 'sync' },
  );
}
