/*
 * Builds tabs that share one content component and differ in the view passed to it, and derives
 * from the page dependency store which tabs are disabled. A tab's id is also the page id with
 * which the store is asked. All statuses are rebuilt together whenever reactive state that the
 * effect has read changes.
 */
import { shallowRef, watchEffect, type ShallowRef } from 'vue';
import { usePageDependencyStore, type PageId } from '../../../app';
import type { TabDefinition, TabsStatus } from '../../../ui';
import type { SensorView as SensorViewSpec } from './sensor-view';
import SensorView from './SensorView.vue';

export interface SensorTab extends TabDefinition {
  id: PageId;
}

export const sensorTab = (id: PageId, label: string, icon: string, view: SensorViewSpec): SensorTab => ({
  id,
  label,
  icon,
  Content: SensorView,
  contentProps: { view },
});

/** Returns which tabs are disabled, and the message of each disabled tab. */
export function useTabsStatus(tabs: readonly SensorTab[]): Readonly<ShallowRef<TabsStatus>> {
  const { getPageDisabledStatus } = usePageDependencyStore();
  const statuses = shallowRef<TabsStatus>({});
  /** The last known state, since a page's status doesn't always contain it. */
  const isTabDisabled = new Map<PageId, boolean>();

  watchEffect(() => {
    statuses.value = Object.fromEntries(
      tabs.map(({ id }) => {
        const status = getPageDisabledStatus(id);
        // A status without this key leaves the earlier entry untouched, whereas a key with an
        // undefined value counts as not disabled.
        if ('isTabDisabled' in status) isTabDisabled.set(id, status.isTabDisabled ?? false);
        const { isPageDisabled: isDisabled, disabledMessage: message } = status;
        return [id, { isDisabled, message, isTabDisabled: isTabDisabled.get(id) }];
      }),
    );
  });
  return statuses;
}
