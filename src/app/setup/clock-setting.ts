import { ref } from 'vue';
import type { Instrument } from '../../device';
import type { MissionForm } from './forms/mission-form';

/** An instrument's clock this near to the computer's was set from it. */
const SAME_CLOCK_MS = 30_000;

/** The instrument's clock runs on by itself, so what the user chose for it is compared, not its time. */
export function createClockSetting(mission: MissionForm) {
  const known = ref<string>();
  const isTouched = ref(false);
  const choice = () => JSON.stringify([mission.systemClockEnable, mission.syncClock, mission.timeEdit]);

  /** The instrument has taken the form's time. */
  function accept(): void {
    known.value = choice();
    isTouched.value = false;
  }

  return {
    isClockChanged: () => isTouched.value || (known.value !== undefined && known.value !== choice()),
    acceptClock: accept,

    markClockChanged(): void {
      isTouched.value = true;
      mission.formChanged = true;
    },

    showClock({ config, clockTextAt }: Instrument): void {
      const text = config.clockAsString?.time;
      mission.systemClockEnable = Boolean(text);
      const time = Date.parse(`${text?.replace(' ', 'T')}Z`) + Date.now() - clockTextAt;
      mission.timeObject = Number.isNaN(time) ? undefined : new Date(time);
      mission.syncClock = Math.abs(time - Date.now()) < SAME_CLOCK_MS;
      accept();
    },

    /** Worked out when it is sent. */
    clockTime(): Date | undefined {
      if (!mission.systemClockEnable) mission.timeObject = undefined;
      else if (mission.syncClock) mission.timeObject = new Date();
      return mission.systemClockEnable ? (mission.timeObject ?? new Date()) : undefined;
    },
  };
}
