import { defineStore } from 'pinia';
import { computed, shallowRef, watch, watchEffect } from 'vue';
import { mainVersionOf, useInstrumentStore } from '../../device';
import { adviceAfter, type UpgradeNote } from './interruption';
import { readNotes, storeNote, takeFormerText } from './upgrade-memory';
import { noteAfter, type Finding } from './upgrade-note';

const MINUTE_MS = 60_000;
const CHECK_INTERVAL_MS = 5000;

interface UpgradeAdvice {
  /** Undefined for a text that an earlier version of the application has stored. */
  serialNumber?: number;
  text: string;
  /** For this time, the instrument may still be writing its firmware, and the advice can't be closed. */
  minutesLeft: number;
}

/** What to do with instruments whose firmware upgrade has ended early. The advice stays until it has been followed. */
export const useUpgradeAdviceStore = defineStore('upgradeAdviceStore', () => {
  const instrumentStore = useInstrumentStore();
  const notes = shallowRef(readNotes());
  const formerText = shallowRef(takeFormerText());
  /** Not the time of day: the user can set the computer's clock while the instrument is writing. */
  const now = shallowRef(performance.now());

  /** Undefined if no instrument is connected, or if it has not been identified. */
  const serialNumber = computed(() =>
    instrumentStore.hasLiveInstrument ? instrumentStore.instrument?.id.serialNumber : undefined,
  );
  const minutesLeft = ({ waitEnd }: UpgradeNote) => Math.ceil(Math.max(waitEnd - now.value, 0) / MINUTE_MS);

  const advice = computed((): UpgradeAdvice[] => {
    const { isUpdatingFw, hasLiveInstrument } = instrumentStore;
    if (isUpdatingFw) return [];
    const former = formerText.value ? [{ text: formerText.value, minutesLeft: 0 }] : [];
    const shown = Object.entries(notes.value).filter(
      ([key]) => !hasLiveInstrument || Number(key) === serialNumber.value,
    );
    return [
      ...former,
      ...shown.map(([key, note]) => ({
        serialNumber: Number(key),
        text: adviceAfter(note.interruption, minutesLeft(note) > 0),
        minutesLeft: minutesLeft(note),
      })),
    ];
  });

  /** Says that the instrument may still be writing its firmware, if so. An unidentified instrument can be any of them. */
  const writing = computed(() => {
    if (instrumentStore.connectionType === 'FILE' || instrumentStore.isUpdatingFw) return undefined;
    const { value: known } = serialNumber;
    const possible = Object.entries(notes.value).filter(
      ([key]) => known === undefined || Number(key) === known,
    );
    const minutes = Math.max(0, ...possible.map(([, note]) => minutesLeft(note)));
    if (minutes === 0) return undefined;
    return `The instrument may still be writing its firmware for up to ${minutes} more minute${minutes > 1 ? 's' : ''}`;
  });

  /** Without a note, deletes the note of the instrument. */
  function setNote(ofInstrument: number, note?: UpgradeNote): void {
    const { [ofInstrument]: _, ...others } = notes.value;
    now.value = performance.now();
    notes.value = note ? { ...others, [ofInstrument]: note } : others;
    storeNote(ofInstrument, note);
  }

  function closeAdvice({ serialNumber: ofInstrument }: UpgradeAdvice): void {
    if (ofInstrument === undefined) formerText.value = '';
    else setNote(ofInstrument);
  }

  /** Called with everything that the application notices about the connected instrument. */
  function noteFinding(finding: Finding): void {
    const { value: connected } = serialNumber;
    const note = connected === undefined ? undefined : notes.value[connected];
    if (!note || instrumentStore.isUpdatingFw) return; // a running upgrade keeps its note up to date itself
    const next = noteAfter(note, finding, now.value);
    if (next !== note) setNote(connected!, next);
  }

  watchEffect(() => {
    const { fwVersion } = instrumentStore;
    noteFinding({ version: fwVersion ? mainVersionOf(fwVersion) : undefined });
  });
  watch(
    () => instrumentStore.instrument?.restarts ?? 0,
    (restarts, before) => {
      if (restarts > before) noteFinding('restart');
    },
    { flush: 'sync' }, // on the network, the restart closes the connection
  );

  watch(
    () => Object.values(notes.value).some((note) => minutesLeft(note) > 0),
    (isWaiting, _wasWaiting, onCleanup) => {
      if (!isWaiting) return;
      const timer = setInterval(() => {
        now.value = performance.now();
        // The stored end of the waiting time is a time of day, which is wrong after the computer's clock has been set.
        for (const [key, note] of Object.entries(notes.value)) storeNote(Number(key), note);
      }, CHECK_INTERVAL_MS);
      onCleanup(() => clearInterval(timer));
    },
    { immediate: true, flush: 'sync' },
  );

  return { notes, advice, writing, setNote, closeAdvice, noteFinding };
});
