import { reactive, shallowRef } from 'vue';
import { createFields, type FormFields } from '../settings';
import { createFormState, type FormElement, type FormState } from './form-state';
import { missionSettings } from './mission-settings';

export interface MissionForm extends FormState, FormFields<typeof missionSettings> {
  /** Nothing while the tab is not shown. */
  missionForm: FormElement | null;
  /** Without it, the instrument's clock is not set. */
  systemClockEnable: boolean;
  /** The instrument takes the computer's time. */
  syncClock: boolean;
  /** The instrument's clock as it is or will be set: it runs on by itself. */
  timeObject: Date | undefined;
  /** What was typed for it and is no time yet. */
  timeEdit: string | undefined;
}

export function createMissionForm(isLocked: () => boolean): MissionForm {
  /** How far that clock is ahead of the computer's. */
  const clockLeadMs = shallowRef<number>();
  const timeEdit = shallowRef<string>();
  return reactive({
    ...createFormState(isLocked),
    ...createFields(missionSettings),
    missionForm: shallowRef(null),
    systemClockEnable: false,
    syncClock: false,
    get timeObject() {
      return clockLeadMs.value === undefined ? undefined : new Date(Date.now() + clockLeadMs.value);
    },
    set timeObject(time) {
      clockLeadMs.value = time && time.getTime() - Date.now();
      timeEdit.value = undefined;
    },
    timeEdit,
  }) as MissionForm;
}
