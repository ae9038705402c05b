import { ref } from 'vue';
import type { Instrument } from '../../device';
import type { MissionForm } from './forms/mission-form';

/** An instrument's clock this near to the computer's was set from it. */
const SAME_CLOCK_MS = 30_000;
/** It is told in whole seconds and takes a moment to arrive. */
const RIGHT_CLOCK_MS = 3000;

/** The instrument's clock runs on by itself, so what the user chose for it is compared, not its time. */
export function createClockSetting(mission: MissionForm) {
  const known = ref<string>();
  const isTouched = ref(false);
  /** How far the clock was ahead of the computer's when it was read; 0 where it was right. */
  const clockErrorMs = ref(0);
  const choice = () => JSON.stringify([mission.systemClockEnable, mission.syncClock, mission.timeEdit]);

  /** The instrument has taken the form's time. */
  function accept(): void {
    known.value = choice();
    isTouched.value = false;
    clockErrorMs.value = 0;
  }

  const isClockEdited = () => isTouched.value || (known.value !== undefined && known.value !== choice());

  return {
    clockErrorMs,
    /** The user has chosen something else for it. */
    isClockEdited,
    /** A clock that is far off may be meant so. One that should have the computer's time is to be set again. */
    isClockChanged: () => isClockEdited() || (mission.syncClock && clockErrorMs.value !== 0),
    acceptClock: accept,

    markClockChanged(): void {
      isTouched.value = true;
      mission.formChanged = true;
    },

    showClock({ config, clockTextAt }: Instrument): void {
      const text = config.clockAsString?.time;
      mission.systemClockEnable = Boolean(text);
      const leadMs = Date.parse(`${text?.replace(' ', 'T')}Z`) - clockTextAt;
      mission.timeObject = Number.isNaN(leadMs) ? undefined : new Date(Date.now() + leadMs);
      mission.syncClock = Math.abs(leadMs) < SAME_CLOCK_MS;
      accept();
      if (Math.abs(leadMs) > RIGHT_CLOCK_MS) clockErrorMs.value = leadMs;
    },

    /** Worked out when it is sent. */
    clockTime(): Date | undefined {
      if (!mission.systemClockEnable) mission.timeObject = undefined;
      else if (mission.syncClock) mission.timeObject = new Date();
      return mission.systemClockEnable ? (mission.timeObject ?? new Date()) : undefined;
    },
  };
}
