import { reactive, shallowRef } from 'vue';
import { createFields, type FormFields } from '../settings';
import { createFormState, type FormElement, type FormState } from './form-state';
import { missionSettings } from './mission-settings';

export interface MissionForm extends FormState, FormFields<typeof missionSettings> {
  /** Null while the tab is not shown. */
  missionForm: FormElement | null;
  /** If false, the instrument's clock is not set. */
  systemClockEnable: boolean;
  /** Set the instrument's clock to the computer's time. */
  syncClock: boolean;
  /** The current time of the instrument's clock, or the time to which it will be set. It is running. */
  timeObject: Date | undefined;
  /** The typed text while it is not a valid time. */
  timeEdit: string | undefined;
}

export function createMissionForm(isLocked: () => boolean): MissionForm {
  /** The entered time minus `performance.now()`: it must not change when the computer's clock is set. */
  const clockLeadMs = shallowRef<number>();
  const timeEdit = shallowRef<string>();
  return reactive({
    ...createFormState(isLocked),
    ...createFields(missionSettings),
    missionForm: shallowRef(null),
    systemClockEnable: false,
    syncClock: false,
    get timeObject() {
      return clockLeadMs.value === undefined ? undefined : new Date(performance.now() + clockLeadMs.value);
    },
    set timeObject(time) {
      clockLeadMs.value = time && time.getTime() - performance.now();
      timeEdit.value = undefined;
    },
    timeEdit,
  }) as MissionForm;
}
