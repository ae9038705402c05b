import { defineStore } from 'pinia';
import { computed, shallowRef, watch, watchEffect } from 'vue';
import { useConnectionStore, useInstrumentStore, versionsOf } from '../../device';
import { adviceAfter, minutesToWait, type UpgradeNote } from './interruption';
import { readNotes, storeNote } from './upgrade-memory';
import { noteAfter, type Finding } from './upgrade-note';

const CHECK_INTERVAL_MS = 5000;

interface UpgradeAdvice {
  serialNumber: number;
  text: string;
  /** For this time, the instrument may still be writing its firmware, and the advice can't be closed. */
  minutesLeft: number;
}

/** What to do with instruments whose firmware upgrade has ended early. The advice stays until it has been followed. */
export const useUpgradeAdviceStore = defineStore('upgradeAdviceStore', () => {
  const instrumentStore = useInstrumentStore();
  const connectionStore = useConnectionStore();
  const notes = shallowRef(readNotes());
  /** Not the time of day: the user can set the computer's clock while the instrument is writing. */
  const now = shallowRef(performance.now());

  /** Undefined if no instrument is connected, or if it has not been identified. */
  const serialNumber = computed(() =>
    instrumentStore.hasLiveInstrument ? instrumentStore.instrument?.id.serialNumber : undefined,
  );
  /** The serial number of the last connected instrument; undefined if that instrument was not identified. */
  const lastSerialNumber = shallowRef(serialNumber.value);
  watch(
    [serialNumber, () => connectionStore.isConnected],
    ([known, isConnected], [, wasConnected]) => {
      if (known !== undefined || (isConnected && !wasConnected)) lastSerialNumber.value = known;
    },
    { flush: 'sync' },
  );

  const advice = computed((): UpgradeAdvice[] => {
    const { isUpdatingFw, hasLiveInstrument } = instrumentStore;
    if (isUpdatingFw) return [];
    const shown = Object.entries(notes.value).filter(
      ([key]) => !hasLiveInstrument || Number(key) === serialNumber.value,
    );
    return shown.map(([key, note]) => {
      const minutesLeft = minutesToWait(note, now.value);
      return { serialNumber: Number(key), text: adviceAfter(note.interruption, minutesLeft), minutesLeft };
    });
  });

  /**
   * For how many minutes the connected instrument may still be writing its firmware. After a lost connection, this is about
   * the instrument of that connection. An unidentified instrument can be any of them.
   */
  const minutesLeft = computed(() => {
    if (instrumentStore.connectionType === 'FILE') return 0;
    const { value: known } = lastSerialNumber;
    const possible = Object.entries(notes.value).filter(
      ([key]) => known === undefined || Number(key) === known,
    );
    return Math.max(0, ...possible.map(([, note]) => minutesToWait(note, now.value)));
  });
  /** Says that the instrument may still be writing its firmware, if so. */
  const writing = computed(() => {
    const { value: minutes } = minutesLeft;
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

  const closeAdvice = ({ serialNumber: ofInstrument }: UpgradeAdvice) => setNote(ofInstrument);

  /** The note about the connected instrument. A running upgrade keeps its note up to date itself. */
  const connectedNote = computed(() => {
    const { value: connected } = serialNumber;
    return connected === undefined || instrumentStore.isUpdatingFw ? undefined : notes.value[connected];
  });

  /** Called with everything that the application notices about the connected instrument. */
  function noteFinding(finding: Finding, at = performance.now()): void {
    const { value: note } = connectedNote;
    const next = note && noteAfter(note, finding, at);
    if (next !== note) setNote(serialNumber.value!, next);
  }

  /** What the connected instrument has reported, and when. */
  const report = computed(() => {
    const { fwVersion } = instrumentStore;
    return { versions: fwVersion && versionsOf(fwVersion), at: performance.now() };
  });
  watchEffect(() => noteFinding(report.value, report.value.at));

  /** Whether the versions are from the waiting time, in which they say little about an instrument that has been writing. */
  const isReportOutdated = computed(() => {
    const { isStreaming, isTransparent } = instrumentStore;
    const waitEnd = connectedNote.value?.waitEnd ?? Infinity;
    return report.value.at < waitEnd && waitEnd <= now.value && !isStreaming && !isTransparent;
  });
  watch(isReportOutdated, (isOutdated) => {
    if (isOutdated) instrumentStore.queueTask(readVersions);
  });
  async function readVersions(): Promise<void> {
    await instrumentStore.instrument?.refreshFirmware().catch(() => {}); // has been logged
  }

  watch(
    () => instrumentStore.instrument?.restarts ?? 0,
    (restarts, before) => {
      if (restarts > before) noteFinding('restart');
    },
    { flush: 'sync' }, // on the network, the restart closes the connection
  );

  watch(
    () => Object.values(notes.value).some(({ waitEnd }) => waitEnd > now.value),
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

  return { notes, advice, minutesLeft, writing, setNote, closeAdvice, noteFinding };
});
