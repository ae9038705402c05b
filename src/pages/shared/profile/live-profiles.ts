import { shallowRef, watch } from 'vue';
import type { CurrentProfileSample } from '../../../charts';
import { LogMap, reportFailure, type LogCode } from '../../../core';
import { useInstrumentStore, type Instrument, type RecordColumns } from '../../../device';
import { startOfClock } from '../clock-steps';
import { useLiveSubscriptions } from '../live-subscriptions';
import { createProfileSampler, type ProfileClass } from './profile-samples';

/** What the dashboard is to be given next. */
interface ShownProfiles {
  /** A dashboard shows one history: profiles with the same cells, by one clock. */
  history: number;
  /** Those that came while nobody looked: before the view was opened, or during a pause. */
  past: readonly CurrentProfileSample[];
  live?: CurrentProfileSample;
  newest: CurrentProfileSample;
}

/** Where the newest history begins. */
function startOfHistory(samples: readonly CurrentProfileSample[]): number {
  const otherCells = samples.findLastIndex(
    ({ range }, index) => index > 0 && range !== samples[index - 1]!.range,
  );
  return Math.max(otherCells, startOfClock(samples.map(({ ts }) => new Date(ts))));
}

/** Every profile of a class, once, for as long as a view stands. Nothing while no measurement has brought one. */
export function useLiveProfiles(dataStore: Instrument['dataNew'], className: ProfileClass, dataName: string) {
  const instrumentStore = useInstrumentStore();
  const batches = useLiveSubscriptions(dataStore).batchesOf(className);
  const samplesOf = createProfileSampler();
  const shown = shallowRef<ShownProfiles>();
  let history = 0;

  function show(columns: RecordColumns<ProfileClass>, isLive: boolean): void {
    const before = shown.value?.newest;
    const samples = [...(before ? [before] : []), ...samplesOf(columns)];
    const start = startOfHistory(samples);
    if (start > 0) history++;
    // The first batch after `readRaw` may bring the same records again.
    const added = start > 0 ? samples.slice(start) : samples.filter(({ ts }) => !before || ts > before.ts);
    const newest = added.at(-1);
    if (!newest) return;
    shown.value = isLive
      ? { history, past: added.slice(0, -1), live: newest, newest }
      : { history, past: added, newest };
  }

  function tryToShow(
    columns: RecordColumns<ProfileClass>,
    isLive: boolean,
    code: LogCode,
    verb: string,
  ): void {
    try {
      show(columns, isLive);
    } catch (error) {
      void reportFailure(error, { code, message: `Could not ${verb} ${dataName} data` });
    }
  }

  function showPast(): void {
    const past = dataStore.readRaw(className);
    if (past) tryToShow(past, false, LogMap.CREATE_CHART_FAILED, 'load');
  }

  showPast();
  watch(
    () => batches[className],
    // What a stop still brings of a pause belongs to no picture.
    (batch) =>
      batch && instrumentStore.isStreaming && tryToShow(batch, true, LogMap.UPDATE_DATA_FAILED, 'update'),
  );
  watch(
    () => instrumentStore.isStreaming,
    (isStreaming) => {
      shown.value = undefined;
      if (isStreaming) showPast();
    },
  );
  return shown;
}
