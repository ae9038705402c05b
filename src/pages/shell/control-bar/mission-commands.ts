import { reactive, watch } from 'vue';
import { useSetupStore, type BoundedNumber } from '../../../app';
import { genericInsight, sleep } from '../../../core';
import { createInstrumentCommands, useInstrumentStore } from '../../../device';

/** Before each command, so that the instrument takes it while it measures. */
const PAUSE_MS = 100;

/** Without a number in its field, the command is refused: the last number is not what the user sees. */
const numberInField = ({ isEmpty, value }: BoundedNumber) => (isEmpty ? NaN : value);

/** What the user changes of a running mission, until it is sent or the mission ends. */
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

  // The store has taken the mission's own settings by then.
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

  /** What fails has been reported, and can be sent again. */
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
