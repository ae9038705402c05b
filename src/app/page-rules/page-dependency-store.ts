import { defineStore } from 'pinia';
import { arrivesOnCommandPort, useConnectionStore, useInstrumentStore } from '../../device';
import { useGnssStore } from '../gnss/gnss-store';
import { useRecorderStore } from '../maintenance/recorder-store';
import { measurementBlocker } from '../work/running-work';
import { disabled, enabled, complexRules, type PageContext, type PageDisabledStatus } from './complex-rules';
import { statusOfPlayedFile } from './played-file';
import { pageRules, type PageDependencyRule, type PageDependencyState } from './rules';

/** All other pages need an instrument. */
const pagesWithoutInstrument: ReadonlySet<PageId> = new Set<PageId>(['fileConversion', 'gnssTables']);

export type PageId = keyof typeof pageRules | keyof typeof complexRules;

function gatherState(
  { instrument: { instrument, connectionType, isShowingData }, isStreaming, hasRecords }: PageContext,
  isGnssConnected: boolean,
): PageDependencyState {
  const settings: Readonly<Record<string, Readonly<Record<string, unknown>> | undefined>> =
    instrument?.config ?? {};
  return {
    isStreaming,
    isShowingData,
    isFileConnection: connectionType === 'FILE',
    isGnssConnected,
    isDownloading: useRecorderStore().downloading !== null,
    isSending(className, setting) {
      const [group, parameter] = setting.split('.') as [string, string];
      return arrivesOnCommandPort(settings[group]?.[parameter]) || hasRecords(className);
    },
  };
}

/** Determines which pages can be used now, and the message of each disabled page. Has no state of its own. */
export const usePageDependencyStore = defineStore('PageDependencyStore', () => {
  const gnss = useGnssStore();
  const connection = useConnectionStore();
  const instrument = useInstrumentStore();

  function getPageDisabledStatus(pageId: PageId): PageDisabledStatus {
    if (connection.isDataConnection) return enabled();
    if (!instrument.isInstrumentConnected && !pagesWithoutInstrument.has(pageId)) {
      return disabled('Connect to an instrument to view data.');
    }

    const counts = instrument.instrument?.dataNew.readRawCounts(); // the received record classes
    const context: PageContext = {
      instrument,
      isStreaming: instrument.isStreaming === true,
      blocker: measurementBlocker(),
      hasRecords: (className) => counts?.has(className) ?? false,
    };
    const ofFile = instrument.connectionType === 'FILE' && statusOfPlayedFile(pageId, context);
    if (ofFile) return ofFile;
    if (Object.hasOwn(complexRules, pageId))
      return complexRules[pageId as keyof typeof complexRules](context);

    const state = gatherState(context, gnss.gnssConnected);
    const rules: PageDependencyRule[] = pageRules[pageId as keyof typeof pageRules];
    const failed = rules.filter((rule) => !rule.isMet(state));
    return failed.length > 0 ? disabled(...failed.map(({ message }) => message)) : enabled();
  }

  return { getPageDisabledStatus };
});
