import { computed, ref, type ComputedRef, type Ref } from 'vue';

/** The element that checks all of a tab's fields. */
export interface FormElement {
  validate(shouldFocus?: boolean): Promise<boolean>;
}

/** What every tab's form has besides its settings. */
export interface FormState {
  /** Of each of the tab's commands, in ms. */
  readonly timeout: number;
  /** Before each of the tab's commands on a serial link, in ms. */
  readonly waitBefore: number;
  /** No field may be used now. */
  readonly disabled: boolean;
  /** The last reading or writing of the tab failed. */
  syncError: boolean;
  /** A reading or writing of the tab is under way. */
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
