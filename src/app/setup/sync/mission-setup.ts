import { useSetupStore } from '../setup-store';
import { createTabSetup } from './tab-setup';

/** Reads and sends the settings of the mission and the instrument's clock. */
export function createMissionSetup() {
  const store = useSetupStore();
  const setup = createTabSetup({
    tab: 'mission',
    restoreDefaults: 'setMissionDefault',
    formElement: () => store.mission.missionForm,
    keys: () => ['mission', 'clock'],
  });
  return { ...setup, markClockChanged: store.markClockChanged };
}
