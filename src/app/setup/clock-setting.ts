import { ref } from 'vue';
import type { Instrument } from '../../device';
import type { MissionForm } from './forms/mission-form';

/** An instrument clock that is within this time of the computer's clock is assumed to have been set from it. */
const SAME_CLOCK_MS = 30_000;
/** A clock with a smaller error counts as right: the time is sent in whole seconds, and takes a moment to arrive. */
export const RIGHT_CLOCK_MS = 3000;

/**
 * Returns how far the instrument's clock was ahead of the computer's clock when it was last set or read. NaN if the clock is not
 * set.
 */
export const clockLeadOf = ({ config, clockTextAt }: Instrument): number =>
  Date.parse(`${config.clockAsString?.time?.replace(' ', 'T')}Z`) - clockTextAt;

/** The instrument's clock is running, so the user's choice is compared with its setting, not with its time. */
export function createClockSetting(mission: MissionForm) {
  const known = ref<string>();
  const isTouched = ref(false);
  /** How far the clock was ahead of the computer's clock when it was read; 0 if it was right. */
  const clockErrorMs = ref(0);
  /** The user has unticked "Use computer time". */
  let keepsOwnTime = false;
  const choice = () => JSON.stringify([mission.systemClockEnable, mission.syncClock, mission.timeEdit]);

  /** Called when the instrument has accepted the form's time. */
  function accept(): void {
    known.value = choice();
    isTouched.value = false;
    clockErrorMs.value = 0;
  }

  const isClockEdited = () => isTouched.value || (known.value !== undefined && known.value !== choice());

  return {
    clockErrorMs,
    /** The user has changed the choice or the time. */
    isClockEdited,
    /**
     * A clock that should have the computer's time has to be set if it is wrong, but only where the user can see it: the computer
     * might be the one that is wrong. A large difference may be intended.
     */
    isClockChanged: (isShown: boolean) =>
      isClockEdited() || (isShown && mission.syncClock && clockErrorMs.value !== 0),
    acceptClock: accept,

    markClockChanged(): void {
      isTouched.value = true;
      mission.formChanged = true;
    },

    /** Without the computer's time, the clock just continues: there is nothing to send. */
    useComputerTime(isWanted: boolean): void {
      mission.timeEdit = undefined;
      const wasEdited = isClockEdited();
      mission.syncClock = isWanted;
      keepsOwnTime = !isWanted;
      if (!isWanted && !wasEdited) known.value = choice();
    },

    forgetClockChoice: (): void => void (keepsOwnTime = false),

    showClock(instrument: Instrument): void {
      mission.systemClockEnable = Boolean(instrument.config.clockAsString?.time);
      const leadMs = clockLeadOf(instrument);
      mission.timeObject = Number.isNaN(leadMs) ? undefined : new Date(Date.now() + leadMs);
      mission.syncClock = Math.abs(leadMs) < SAME_CLOCK_MS && !keepsOwnTime;
      accept();
      if (Math.abs(leadMs) > RIGHT_CLOCK_MS) clockErrorMs.value = leadMs;
    },

    /** Returns the time to send, calculated at the moment of sending. */
    clockTime(): Date | undefined {
      if (!mission.systemClockEnable) mission.timeObject = undefined;
      else if (mission.syncClock) mission.timeObject = new Date();
      return mission.systemClockEnable ? (mission.timeObject ?? new Date()) : undefined;
    },
  };
}
