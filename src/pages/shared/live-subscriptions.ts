import { onScopeDispose, proxyRefs, type Ref } from 'vue';
import type { Instrument, PlainRecord, RecordColumns } from '../../device';

type Batches<Name extends string> = { [Each in Name]: Readonly<Ref<RecordColumns<Each> | null>> };
type Records<Name extends string> = { [Each in Name]: Readonly<Ref<PlainRecord<Each> | null>> };

/** Subscribes a view to an instrument's records by class name, until the view is destroyed. */
export function useLiveSubscriptions(dataStore: Instrument['dataNew']) {
  return {
    /** The records that arrived since the last refresh, as columns. */
    batchesOf<Name extends string>(...names: Name[]) {
      onScopeDispose(() => names.forEach((name) => dataStore.rawUnsubscribe(name)));
      const refs = names.map((name) => [name, dataStore.rawSubscribe(name).rawRef]);
      return proxyRefs(Object.fromEntries(refs) as Batches<Name>);
    },
    newestOf<Name extends string>(...names: Name[]) {
      onScopeDispose(() => names.forEach((name) => dataStore.instantUnsubscribe(name)));
      const refs = names.map((name) => [name, dataStore.instantSubscribe(name)]);
      return proxyRefs(Object.fromEntries(refs) as Records<Name>);
    },
    counts() {
      onScopeDispose(() => dataStore.counterUnsubscribe());
      return dataStore.counterSubscribe();
    },
  };
}
