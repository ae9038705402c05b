import { computed, markRaw, shallowRef, toValue, type MaybeRefOrGetter } from 'vue';

/** The value of a number field: a number, or a text or nothing while it is empty or its text is not a number. */
type Entry = number | string | null | undefined;

/** True, or the message that the field shows. */
type NumberRule = (entry: Entry) => true | string;

export interface BoundedNumberOptions {
  value?: number;
  min?: number;
  max?: number;
  /** The one value outside the limits that is allowed: off, unknown, or left to the instrument. */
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
  /** Observable objects hold it as it is. */
  interface RefUnwrapBailTypes {
    boundedNumber: BoundedNumber;
  }
}

/** A numeric setting: it rounds what it stores and tells its field the step and the rules. Observable by itself. */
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
  /** An empty field says nothing about the setting: the value stays. */
  set value(value: Entry) {
    const isNumber = typeof value === 'number' && !Number.isNaN(value);
    if (isNumber) this.#value.value = this.#round(value);
    this.#isEmpty.value = !isNumber;
    if (!Number.isNaN(value)) this.#unreadText.value = undefined;
  }

  /** Its field holds no number, and needs one again. */
  get isEmpty(): boolean {
    return this.#isEmpty.value;
  }
  /** The text of its field while that text is not a number: every field of the setting shows it. */
  get unreadText(): string | undefined {
    return this.#unreadText.value;
  }
  set unreadText(text: string | undefined) {
    this.#unreadText.value = text;
  }
  /** Its field has to stay in reach: there is an error in it, or the cursor. */
  get needsField(): boolean {
    return this.isEmpty || this.isBeingEdited || this.rules.some((accepts) => accepts(this.value) !== true);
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

  get decimals(): number | undefined {
    return this.#decimals;
  }
  set decimals(decimals: number | undefined) {
    this.#decimals = decimals === undefined ? undefined : Math.round(decimals);
  }

  /** Of the field; none where only whole numbers are told apart by rounding. */
  get step(): number | undefined {
    return this.#decimals === undefined || this.#decimals > 12 ? undefined : Number(`1e-${this.#decimals}`);
  }

  #limit(limit: { value: number | undefined }, value: number | undefined): void {
    limit.value = typeof value === 'number' ? this.#round(value) : undefined;
    this.updateRules();
  }

  /** On the exact binary value, halves away from zero. Adding 0 makes 0 of -0. */
  #round(value: number): number {
    return Number(value.toFixed(this.#decimals ?? 0)) + 0;
  }
}

/** For a coordinate that is unknown at its stray value: an empty field stands for it. */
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
