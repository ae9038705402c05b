import { shallowRef, watch } from 'vue';
import { LogMap, reportFailure, type LogCode } from '../../core';
import { useInstrumentStore, type Instrument, type RecordColumns } from '../../device';
import { startOfClock } from './clock-steps';
import { useLiveSubscriptions } from './live-subscriptions';

/** The samples that a dashboard has to add next. */
interface ShownSamples<Sample> {
  /** Increases when a new dashboard is needed: one dashboard shows samples with the same axis and the same clock. */
  history: number;
  /** The samples that arrived before the view was opened, or during a pause. */
  past: readonly Sample[];
  live?: Sample;
  newest: Sample;
}

interface SampleSource<Name extends string, Sample> {
  className: Name;
  samplesOf(columns: RecordColumns<Name>): Sample[];
  /** Returns the same object for all samples that fit into one dashboard. */
  axisOf(sample: Sample): unknown;
  /** The notice if samples can't be shown. */
  loadFailure: string;
  updateFailure: string;
}

/** Delivers every sample of a record class once while a view is open. Undefined until a measurement has sent one. */
export function useLiveSamples<Name extends string, Sample extends { ts: number }>(
  dataStore: Instrument['dataNew'],
  { className, samplesOf, axisOf, loadFailure, updateFailure }: SampleSource<Name, Sample>,
) {
  const instrumentStore = useInstrumentStore();
  const batches = useLiveSubscriptions(dataStore).batchesOf(className);
  const shown = shallowRef<ShownSamples<Sample>>();
  let history = 0;

  /** Returns the index of the first sample of the newest history. */
  function startOfHistory(samples: readonly Sample[]): number {
    const otherAxis = samples.findLastIndex(
      (sample, index) => index > 0 && axisOf(sample) !== axisOf(samples[index - 1]),
    );
    return Math.max(otherAxis, startOfClock(samples.map(({ ts }) => new Date(ts))));
  }

  function show(columns: RecordColumns<Name>, isLive: boolean): void {
    const before = shown.value?.newest;
    const given = samplesOf(columns);
    // The first batch after `readPast` repeats the samples since the last view was closed. The clock was not set back.
    const known = given.findLastIndex(({ ts }) => ts === before?.ts);
    const samples = [...(before ? [before] : []), ...given.slice(known + 1)];
    const start = startOfHistory(samples);
    if (start > 0) history++;
    const added = start > 0 ? samples.slice(start) : samples.filter(({ ts }) => !before || ts > before.ts);
    const newest = added.at(-1);
    if (!newest) return;
    shown.value = isLive
      ? { history, past: added.slice(0, -1), live: newest, newest }
      : { history, past: added, newest };
  }

  function tryToShow(columns: RecordColumns<Name>, isLive: boolean, code: LogCode, message: string): void {
    try {
      show(columns, isLive);
    } catch (error) {
      void reportFailure(error, { code, message });
    }
  }

  function showPast(): void {
    const past = dataStore.readPast(className);
    if (past) tryToShow(past, false, LogMap.CREATE_CHART_FAILED, loadFailure);
  }

  showPast();
  watch(
    () => batches[className] as RecordColumns<Name> | null,
    // After a stop, samples that were held back by a pause are not shown.
    (batch) =>
      batch &&
      instrumentStore.isShowingData &&
      tryToShow(batch, true, LogMap.UPDATE_DATA_FAILED, updateFailure),
  );
  watch(
    () => instrumentStore.isStreaming,
    (isStreaming) => {
      if (isStreaming || !instrumentStore.isShowingData) shown.value = undefined;
      if (isStreaming) showPast();
    },
  );
  return shown;
}
