import { shallowRef, watch } from 'vue';
import { LogMap, reportFailure, type LogCode } from '../../core';
import { useInstrumentStore, type Instrument, type RecordColumns } from '../../device';
import { startOfClock } from './clock-steps';
import { useLiveSubscriptions } from './live-subscriptions';

/** What a dashboard is to be given next. */
interface ShownSamples<Sample> {
  /** A dashboard shows one history: samples with the same axis, by one clock. */
  history: number;
  /** Those that came while nobody looked: before the view was opened, or during a pause. */
  past: readonly Sample[];
  live?: Sample;
  newest: Sample;
}

interface SampleSource<Name extends string, Sample> {
  className: Name;
  samplesOf(columns: RecordColumns<Name>): Sample[];
  /** The same object for samples that fit into one dashboard. */
  axisOf(sample: Sample): unknown;
  /** What the user is told when past samples, or a live one, can't be shown. */
  loadFailure: string;
  updateFailure: string;
}

/** Every sample of a class, once, for as long as a view stands. Nothing while no measurement has brought one. */
export function useLiveSamples<Name extends string, Sample extends { ts: number }>(
  dataStore: Instrument['dataNew'],
  { className, samplesOf, axisOf, loadFailure, updateFailure }: SampleSource<Name, Sample>,
) {
  const instrumentStore = useInstrumentStore();
  const batches = useLiveSubscriptions(dataStore).batchesOf(className);
  const shown = shallowRef<ShownSamples<Sample>>();
  let history = 0;

  /** Where the newest history begins. */
  function startOfHistory(samples: readonly Sample[]): number {
    const otherAxis = samples.findLastIndex(
      (sample, index) => index > 0 && axisOf(sample) !== axisOf(samples[index - 1]),
    );
    return Math.max(otherAxis, startOfClock(samples.map(({ ts }) => new Date(ts))));
  }

  function show(columns: RecordColumns<Name>, isLive: boolean): void {
    const before = shown.value?.newest;
    const given = samplesOf(columns);
    // The first batch after `readRaw` brings again what came since the last view was closed: no clock was set back there.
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
    const past = dataStore.readRaw(className);
    if (past) tryToShow(past, false, LogMap.CREATE_CHART_FAILED, loadFailure);
  }

  showPast();
  watch(
    () => batches[className] as RecordColumns<Name> | null,
    // What a stop still brings of a pause belongs to no picture.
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
