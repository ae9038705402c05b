import { reactive, watch } from 'vue';
import { useSetupStore, type BoundedNumber } from '../../../app';
import { genericInsight, sleep } from '../../../core';
import { createInstrumentCommands, useInstrumentStore } from '../../../device';

/** Pause before each command, without which a measuring instrument might not accept it. */
const PAUSE_MS = 100;

/** NaN for an empty field, so that the command fails: the last number is no longer what the user sees. */
const numberInField = ({ isEmpty, value }: BoundedNumber) => (isEmpty ? NaN : value);

/** The user's changes to a running mission, until they are sent or the mission ends. */
export function useMissionCommands() {
  const { configuration } = useSetupStore();
  const instrumentStore = useInstrumentStore();
  const state = reactive({
    useWaterTrack: configuration.applyUseWtInIns,
    waterTrackMode: configuration.updateWtMode,
    isNavigationChanged: false,
    isWaterTrackChanged: false,
    isSending: false,
  });

  // The store has read the mission's own settings by this time.
  watch(
    () => instrumentStore.isStreaming,
    (isStreaming) => {
      state.isNavigationChanged = state.isWaterTrackChanged = false;
      if (!isStreaming) return;
      state.useWaterTrack = configuration.applyUseWtInIns;
      state.waterTrackMode = configuration.updateWtMode;
    },
  );

  async function applyNavigation(): Promise<void> {
    const { useWaterTrack } = state;
    await sleep(PAUSE_MS);
    if (!(await createInstrumentCommands().applyNav(useWaterTrack ? 'ON' : 'OFF'))) return;
    configuration.applyUseWtInIns = useWaterTrack;
    state.isNavigationChanged = false;
  }

  async function updateWaterTrack(): Promise<void> {
    const { waterTrackMode } = state;
    const { updateCurrentX, updateCurrentY, updateCurrentZ } = configuration;
    await sleep(PAUSE_MS);
    const isUpdated = await createInstrumentCommands().updateWaterTrack({
      mode: waterTrackMode === 'Fixed' ? 'FIXED' : 'ESTCUR',
      currentX: numberInField(updateCurrentX),
      currentY: numberInField(updateCurrentY),
      currentZ: numberInField(updateCurrentZ),
    });
    if (!isUpdated) return;
    configuration.updateWtMode = waterTrackMode;
    for (const current of [updateCurrentX, updateCurrentY, updateCurrentZ]) current.value = 0;
    state.isWaterTrackChanged = false;
  }

  /** A failure has been reported, and its change stays, so it can be sent again. */
  async function send(): Promise<void> {
    genericInsight('Using feature', { name: 'ApplyCommands', function: 'applyChanges' });
    state.isSending = true;
    try {
      if (state.isNavigationChanged) await applyNavigation();
      if (state.isWaterTrackChanged) await updateWaterTrack();
    } finally {
      state.isSending = false;
    }
  }

  return { state, send };
}
