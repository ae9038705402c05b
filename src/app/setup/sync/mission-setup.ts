import type { Instrument } from '../../../device';
import { missionSettings } from '../forms/mission-settings';
import type { MissionForm } from '../forms/mission-form';
import { buildPayload, fillFields } from '../settings';
import { useSetupStore } from '../setup-store';
import { createTabSetup } from './tab-setup';

/** An instrument's clock this near to the computer's was set from it. */
const SAME_CLOCK_MS = 30_000;

const neededMembers = [
  'pressureOffset',
  'initialLatitude',
  'initialLongitude',
  'declination',
  'range',
  'blankingDistance',
  'soundVelocity',
  'salinity',
] as const;

function fillClock(mission: MissionForm, { config, clockTextAt }: Instrument): void {
  const text = config.clockAsString?.time;
  mission.systemClockEnable = Boolean(text);
  const time = Date.parse(`${text?.replace(' ', 'T')}Z`) + Date.now() - clockTextAt;
  mission.timeObject = Number.isNaN(time) ? undefined : new Date(time);
  mission.syncClock = Math.abs(time - Date.now()) < SAME_CLOCK_MS;
}

/** The mission's settings and the instrument's clock. */
export function createMissionSetup() {
  const store = useSetupStore();
  const { mission } = store;

  const missionPayload = () =>
    buildPayload(missionSettings, 'mission', {
      form: mission,
      supports: store.supports,
      held: store.heldSettings('mission'),
    });
  const clockPayload = () => {
    const { systemClockEnable, syncClock, timeEdit } = mission;
    return { systemClockEnable, syncClock, timeEdit };
  };

  /** Worked out when it is sent. */
  function clockTime(): Date | undefined {
    if (!mission.systemClockEnable) mission.timeObject = undefined;
    else if (mission.syncClock) mission.timeObject = new Date();
    return mission.systemClockEnable ? (mission.timeObject ?? new Date()) : undefined;
  }

  const setup = createTabSetup({
    tab: 'mission',
    form: mission,
    restoreDefaults: 'setMissionDefault',
    formElement: () => mission.missionForm,
    keys: () => ['mission', 'clock'],
    payloadOf: (key) => (key === 'clock' ? clockPayload() : missionPayload()),
    send: (key, instrument, options) =>
      key === 'clock'
        ? instrument.setClock(clockTime(), options)
        : instrument.setMission(missionPayload(), options),

    fill(instrument) {
      const group = instrument.config.mission;
      if (!group || neededMembers.some((member) => group[member] === undefined)) return false;
      fillFields(missionSettings, 'mission', { form: mission, supports: store.supports, group });
      fillClock(mission, instrument);
      store.setBaseline('mission', missionPayload());
      store.setBaseline('clock', clockPayload());
      return true;
    },
  });

  return {
    ...setup,
    markClockChanged() {
      store.markCommandChanged('clock');
      mission.formChanged = true;
    },
  };
}
