import { computed, markRaw, shallowRef, toValue, type MaybeRefOrGetter } from 'vue';

/** The value of a number field: a number, a text that is not a number, or null or undefined if the field is empty. */
type Entry = number | string | null | undefined;

/** Returns true, or the message for the field. */
type NumberRule = (entry: Entry) => true | string;

export interface BoundedNumberOptions {
  value?: number;
  min?: number;
  max?: number;
  /** One allowed value outside the limits, which means "off", "unknown" or "chosen by the instrument". */
  stray?: number;
  decimals?: number;
}

const rule =
  (accepts: (entry: Entry) => boolean, message: string): NumberRule =>
  (entry) =>
    accepts(entry) || message;

const isFilled = rule((entry) => entry === 0 || Boolean(Number(entry)), 'Field is required');

function rulesFor(min?: number, max?: number, stray?: number): NumberRule[] {
  if (min !== undefined && max !== undefined) {
    const isWithin = (entry: Entry) => Number(entry) >= min && Number(entry) <= max;
    if (stray === undefined) return [rule(isWithin, `Keep between ${min} and ${max}`), isFilled];
    const message = `Use ${stray} or between ${min} and ${max}`;
    return [rule((entry) => isWithin(entry) || entry === stray, message), isFilled];
  }
  if (min !== undefined) return [isFilled, rule((entry) => Number(entry) >= min, `Keep over ${min}`)];
  if (max !== undefined) return [isFilled, rule((entry) => Number(entry) <= max, `Keep under ${max}`)];
  if (stray !== undefined) return [isFilled, rule((entry) => entry === stray, `Must be ${stray}`)];
  return [isFilled];
}

declare module '@vue/reactivity' {
  /** Tells Vue's types that reactive objects don't unwrap a `BoundedNumber`. */
  interface RefUnwrapBailTypes {
    boundedNumber: BoundedNumber;
  }
}

/** A numeric setting, which is reactive itself. It rounds its value, and provides the step and the rules for its field. */
export class BoundedNumber {
  readonly #value = shallowRef(0);
  readonly #isEmpty = shallowRef(false);
  readonly #unreadText = shallowRef<string>();
  readonly #isBeingEdited = shallowRef(false);
  readonly #min = shallowRef<number>();
  readonly #max = shallowRef<number>();
  readonly #stray = shallowRef<number>();
  readonly #rules = shallowRef<readonly NumberRule[]>([]);
  #decimals: number | undefined;

  constructor({ value, min, max, stray, decimals }: BoundedNumberOptions = {}) {
    markRaw(this);
    this.decimals = decimals;
    this.value = value ?? 0;
    this.min = min;
    this.max = max;
    this.stray = stray;
  }

  updateRules(): void {
    this.#rules.value = rulesFor(this.min, this.max, this.stray);
  }

  get value(): number {
    return this.#value.value;
  }
  /** An empty field doesn't change the value. */
  set value(value: Entry) {
    const isNumber = typeof value === 'number' && !Number.isNaN(value);
    if (isNumber) this.#value.value = this.#round(value);
    this.#isEmpty.value = !isNumber;
    if (!Number.isNaN(value)) this.#unreadText.value = undefined;
  }

  /** The field doesn't contain a number. */
  get isEmpty(): boolean {
    return this.#isEmpty.value;
  }
  /** The text of the field if it is not a number. Every field of the setting shows this text. */
  get unreadText(): string | undefined {
    return this.#unreadText.value;
  }
  set unreadText(text: string | undefined) {
    this.#unreadText.value = text;
  }
  /** The field has to stay visible and enabled, because it has an error or the focus. */
  get needsField(): boolean {
    return this.isEmpty || this.isBeingEdited || !this.accepts(this.value);
  }

  get isBeingEdited(): boolean {
    return this.#isBeingEdited.value;
  }
  set isBeingEdited(isBeingEdited: boolean) {
    this.#isBeingEdited.value = isBeingEdited;
  }

  get min(): number | undefined {
    return this.#min.value;
  }
  set min(min: number | undefined) {
    this.#limit(this.#min, min);
  }

  get max(): number | undefined {
    return this.#max.value;
  }
  set max(max: number | undefined) {
    this.#limit(this.#max, max);
  }

  get stray(): number | undefined {
    return this.#stray.value;
  }
  set stray(stray: number | undefined) {
    this.#limit(this.#stray, stray);
  }

  get rules(): readonly NumberRule[] {
    return this.#rules.value;
  }
  accepts(entry: Entry): boolean {
    return this.rules.every((check) => check(entry) === true);
  }

  get decimals(): number | undefined {
    return this.#decimals;
  }
  set decimals(decimals: number | undefined) {
    this.#decimals = decimals === undefined ? undefined : Math.round(decimals);
  }

  /** Step of the input field; undefined if the number of decimals is not set, or above 12. */
  get step(): number | undefined {
    return this.#decimals === undefined || this.#decimals > 12 ? undefined : Number(`1e-${this.#decimals}`);
  }

  #limit(limit: { value: number | undefined }, value: number | undefined): void {
    limit.value = typeof value === 'number' ? this.#round(value) : undefined;
    this.updateRules();
  }

  /** Rounds the exact binary value, and halves away from zero. Adding 0 turns -0 into 0. */
  #round(value: number): number {
    return Number(value.toFixed(this.#decimals ?? 0)) + 0;
  }
}

/** The model of a coordinate's field. The field is empty if the coordinate has its stray value, which means "unknown". */
export function coordinateInputModel(coordinate: MaybeRefOrGetter<BoundedNumber>) {
  const { stray } = toValue(coordinate);
  if (stray === undefined) throw new Error('Coordinate input requires a stray value');
  const isEmpty = (entry: Entry) => entry === undefined || entry === null || entry === '';
  return {
    model: computed<Entry>({
      get: () => (toValue(coordinate).value === stray ? undefined : toValue(coordinate).value),
      set: (entry) => void (toValue(coordinate).value = isEmpty(entry) ? stray : Number(entry)),
    }),
    rules: computed(() =>
      toValue(coordinate).rules.map(
        (check): NumberRule =>
          (entry) =>
            check(isEmpty(entry) ? stray : entry),
      ),
    ),
  };
}
