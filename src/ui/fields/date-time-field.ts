import { computed, nextTick, ref, watch, type ComputedRef, type Ref, type WritableComputedRef } from 'vue';
import { formatTime, parseTime, segmentAt, segmentsOf, stepSegment, timeZoneLabel } from './date-time-text';

interface DateTimeField {
  /** The text in the field. */
  draftValue: Ref<string>;
  hasError: Ref<boolean>;
  errorMessage: ComputedRef<string>;
  pickerValue: WritableComputedRef<string>;
  timeZoneLabel: ComputedRef<string>;
  onBlur(): void;
  onClick(event: Event): void;
  onFocus(): void;
  onInput(text: string | number | null | undefined): void;
  onKeydown(event: KeyboardEvent): void;
}

const steps: Record<string, 1 | -1> = { ArrowUp: 1, ArrowRight: 1, ArrowDown: -1, ArrowLeft: -1 };

/**
 * Lets the user edit a time as text, part by part. The time is written to `model` by Enter, by leaving the field and by the
 * picker.
 * @param edit the text that the user has entered, until it is written to `model`; invalid text stays here
 */
export function createDateTimeField(
  model: Ref<number>,
  edit: Ref<string | undefined>,
  isUTC: () => boolean,
  invalidMessage: () => string,
): DateTimeField {
  const modelText = computed(() => formatTime(model.value, isUTC()));
  const draftValue = ref(edit.value ?? modelText.value);
  const hasError = ref(edit.value !== undefined);
  let committedText = modelText.value;
  let isFocused = false;

  function commit(text: string): boolean {
    const time = parseTime(text, isUTC(), model.value);
    hasError.value = time === undefined;
    if (time === undefined) return false;
    edit.value = undefined;
    // The text has no milliseconds. If it still matches the time, the time keeps its milliseconds.
    if (text !== modelText.value) model.value = time;
    committedText = text;
    return true;
  }

  function show(text: string): void {
    draftValue.value = text;
    edit.value = text === committedText ? undefined : text;
    hasError.value = false;
  }

  /**
   * Applies the entered text. Without an edit, `model` is not written: it may have changed in the meantime, as a clock
   * does.
   */
  function finish(): boolean {
    if (draftValue.value !== committedText) return commit(draftValue.value);
    committedText = modelText.value;
    show(committedText);
    return true;
  }

  function select(input: HTMLInputElement, index: number): void {
    const segments = segmentsOf(draftValue.value);
    const segment = segments[Math.min(Math.max(index, 0), segments.length - 1)];
    if (segment) input.setSelectionRange(segment.start, segment.end);
  }

  const segmentUnderCaret = (input: HTMLInputElement): number =>
    segmentAt(draftValue.value, input.selectionStart ?? 0);

  async function step(event: KeyboardEvent, by: 1 | -1): Promise<void> {
    const input = event.target as HTMLInputElement;
    const index = segmentUnderCaret(input);
    const stepped = stepSegment(draftValue.value, index, by);
    if (!stepped) return;
    event.preventDefault();
    show(stepped);
    await nextTick();
    select(input, index);
  }

  watch([modelText, isUTC], () => {
    if (isFocused) return;
    committedText = modelText.value;
    show(committedText);
  });

  return {
    draftValue,
    hasError,
    errorMessage: computed(() => (hasError.value ? invalidMessage() : '')),
    pickerValue: computed({
      get: () => modelText.value,
      set: (text) => {
        if (commit(text)) draftValue.value = text;
      },
    }),
    timeZoneLabel: computed(() => timeZoneLabel(model.value, isUTC())),

    onInput: (text) => show(String(text ?? '')),
    onFocus() {
      if (!isFocused) committedText = modelText.value;
      isFocused = true;
    },
    onBlur() {
      isFocused = false;
      finish();
    },
    onClick(event) {
      const input = event.target as HTMLInputElement;
      if (input.selectionStart === input.selectionEnd) select(input, segmentUnderCaret(input));
    },
    onKeydown(event) {
      const input = event.target as HTMLInputElement;
      if (event.key === 'Enter') {
        event.preventDefault();
        if (finish()) input.blur();
      } else if (event.key === 'Escape') {
        event.preventDefault();
        show(committedText);
      } else if (event.ctrlKey || event.metaKey || event.altKey || event.shiftKey || !steps[event.key]) {
        return;
      } else if (event.key === 'ArrowLeft' || event.key === 'ArrowRight') {
        event.preventDefault();
        select(input, segmentUnderCaret(input) + steps[event.key]);
      } else {
        void step(event, steps[event.key]);
      }
    },
  };
}
