import { watch } from 'vue';
import { useConnectionStore, useInstrumentStore, type Instrument } from '../../../device';
import { configurationSettings } from '../forms/configuration-settings';
import { useSetupStore } from '../setup-store';
import { createSetupSynchronizer } from './synchronizer';

/** One complete reading of an instrument's settings. */
interface Reading {
  readonly instrument: Instrument;
  readonly count: number;
  readonly serialNumber: number | undefined;
}

function newestReading(): Reading | undefined {
  const { instrument } = useInstrumentStore();
  if (!instrument?.settingsReads) return undefined;
  const { settingsReads: count, id } = instrument;
  return { instrument, count, serialNumber: id.serialNumber };
}

const isSameReading = (one: Reading, other?: Reading) =>
  one.instrument === other?.instrument && one.count === other.count;

/**
 * Fills the setup's forms whenever the instrument's settings have been read. An open page keeps them while
 * something in them differs, and is filled once nothing does.
 */
function followReadings(): void {
  const store = useSetupStore();
  const instrumentStore = useInstrumentStore();
  const synchronizer = createSetupSynchronizer();
  let filled: Reading | undefined;

  function fillWhenDue(): void {
    const reading = newestReading();
    if (!reading || store.isBusy) return;
    const isNewVisit = store.isPageOpen && !store.isVisitFilled && !instrumentStore.isStreaming;
    if (!isNewVisit && isSameReading(reading, filled)) return;

    const isEdited = store.isPageOpen && store.isVisitFilled && synchronizer.hasUnsavedSetupChanges.value;
    if (isEdited && reading.serialNumber === filled?.serialNumber) return;
    synchronizer.hydrateSetupStores();
    filled = reading;
    store.isVisitFilled = store.isPageOpen;
  }

  // At once, before the cards exist: their rules would take the filling for a change.
  watch(() => store.isPageOpen, fillWhenDue, { flush: 'sync' });
  watch(
    () => [
      instrumentStore.instrument?.settingsReads,
      instrumentStore.isStreaming,
      store.isBusy,
      synchronizer.hasUnsavedSetupChanges.value,
    ],
    fillWhenDue,
    { immediate: true },
  );
  // Edits outlast a lost link, but not a link that the user closed: they would be sent with later ones, unseen.
  watch(
    () => useConnectionStore().isDisconnecting && instrumentStore.isInstrumentConnected,
    (isLeft) => {
      if (isLeft) store.isPageOpen = false;
    },
    { flush: 'sync' },
  );
}

/** A mission starts from the instrument's own settings, not from edits that were never sent. */
function followMeasurements(): void {
  const { configuration, heldSettings } = useSetupStore();
  const instrumentStore = useInstrumentStore();
  const choiceOf = (name: 'wtMode' | 'ahrsType', wire: unknown) =>
    configurationSettings[name].parameters[0].fromWire(wire);

  watch(
    () => instrumentStore.isStreaming,
    (isStreaming) => {
      if (!isStreaming) return;
      const nav = heldSettings('nav');
      if (nav) configuration.applyUseWtInIns = nav.useWaterTrack !== 'OFF';
      const held = {
        updateWtMode: choiceOf('wtMode', heldSettings('waterTrack')?.mode),
        applyAhrsType: choiceOf('ahrsType', heldSettings('ahrs')?.type),
      };
      for (const [name, choice] of Object.entries(held)) {
        if (choice !== undefined) Object.assign(configuration, { [name]: choice });
      }
    },
    { immediate: true, flush: 'sync' },
  );
}

/** Keeps the setup's forms in step with the instrument. Called once at start-up. */
export function followInstrument(): void {
  followReadings();
  followMeasurements();
}
