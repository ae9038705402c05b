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

/** Which tabs can be used now, and what the others say. */
export function useTabsStatus(tabs: readonly SensorTab[]): Readonly<ShallowRef<TabsStatus>> {
  const { getPageDisabledStatus } = usePageDependencyStore();
  const statuses = shallowRef<TabsStatus>({});
  /** Not every answer tells it anew. */
  const isTabDisabled = new Map<PageId, boolean>();

  watchEffect(() => {
    statuses.value = Object.fromEntries(
      tabs.map(({ id }) => {
        const status = getPageDisabledStatus(id);
        if ('isTabDisabled' in status) isTabDisabled.set(id, status.isTabDisabled ?? false);
        const { isPageDisabled: isDisabled, disabledMessage: message } = status;
        return [id, { isDisabled, message, isTabDisabled: isTabDisabled.get(id) }];
      }),
    );
  });
  return statuses;
}
