import { computed, ref, type ComputedRef, type Ref } from 'vue';

/** The form element, which validates all fields of a tab. */
export interface FormElement {
  validate(shouldFocus?: boolean): Promise<boolean>;
}

/** The common state of every tab's form, besides its settings. */
export interface FormState {
  /** Timeout of each command of the tab, in ms. */
  readonly timeout: number;
  /** Pause before each command of the tab on a serial line, in ms. */
  readonly waitBefore: number;
  /** All fields are disabled. */
  readonly disabled: boolean;
  /** Reading or writing the tab's settings failed the last time. */
  syncError: boolean;
  /** The tab's settings are being read or written. */
  isSyncing: boolean;
  formChanged: boolean;
}

type FormStateRefs = {
  [Member in keyof FormState]: FormState[Member] extends number
    ? number
    : Ref<FormState[Member]> | ComputedRef<FormState[Member]>;
};

export function createFormState(isLocked: () => boolean): FormStateRefs {
  const isSyncing = ref(false);
  return {
    timeout: 1000,
    waitBefore: 100,
    disabled: computed(isLocked),
    syncError: ref(false),
    isSyncing,
    formChanged: ref(false),
  };
}
