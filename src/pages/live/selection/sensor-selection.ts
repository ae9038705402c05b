import { watch, type Ref } from 'vue';
import { type TableOption } from '../../../app';
import { camelToWords } from '../../../core';
import type { RecordClassName, RecordCounts } from '../../../device';

/** A card or a chart that the user can choose. */
export interface SensorOption {
  /** What it is chosen by. */
  option: string;
  /** The menu has an order of its own. */
  menuPlace: number;
  className: RecordClassName;
  /** Whose records it shows while there are none of the navigation. */
  classWithoutIns?: RecordClassName;
}

/** What a class of records lets the user choose. */
export interface SensorSelectionRule {
  readonly counter: RecordClassName;
  /** In the order of their display. */
  readonly options: readonly string[];
  /** Applies only while no INS records are counted. */
  readonly requiresNoIns?: boolean;
}

export function selectionRules(options: readonly SensorOption[]): SensorSelectionRule[] {
  const inOrder = options.toSorted((one, other) => one.menuPlace - other.menuPlace);
  return inOrder.flatMap(({ option, className, classWithoutIns }) => [
    { counter: className, options: [option] },
    ...(classWithoutIns ? [{ counter: classWithoutIns, options: [option], requiresNoIns: true }] : []),
  ]);
}

/** The lists belong to the caller, so that a choice can outlive its page; they are changed in place. */
interface SensorSelection {
  /** Counts by record class. */
  counter: ReadonlyMap<string, unknown>;
  optionsSensor: TableOption[];
  selectedSensor: string[];
  previousCounterKeys: string[];
  rules: readonly SensorSelectionRule[];
  insCounter?: string;
}

function labelOf(value: string): string {
  const words = camelToWords(value);
  return words.charAt(0).toUpperCase() + words.slice(1);
}

function remove<Item>(list: Item[], matches: (item: Item) => boolean): void {
  const index = list.findIndex(matches);
  if (index >= 0) list.splice(index, 1);
}

/** Keeps the choice in step with the records that arrive: what is new is chosen, what is gone is forgotten. */
export function createSensorSelection() {
  function syncSelectedSensors(selection: SensorSelection): void {
    const { counter, previousCounterKeys, rules, insCounter = 'InsDataV2' } = selection;
    const { optionsSensor: options, selectedSensor: selected } = selection;
    const keys = [...counter.keys()];
    if (String(keys) === String(previousCounterKeys) && options.length > 0) return;
    previousCounterKeys.splice(0, Infinity, ...keys);
    if (keys.length === 0) {
      selected.splice(0);
      options.splice(0);
      return;
    }

    const isListed = (value: string) => options.some((option) => option.value === value);
    for (const rule of rules) {
      if (rule.requiresNoIns && counter.has(insCounter)) continue;
      for (const value of rule.options) {
        if (counter.has(rule.counter) && !isListed(value)) {
          selected.push(value);
          options.push({ label: labelOf(value), value, level: 1 });
        } else if (!counter.has(rule.counter) && isListed(value)) {
          remove(selected, (other) => other === value);
          remove(options, (option) => option.value === value);
        }
      }
    }

    const order = [...new Set(rules.flatMap((rule) => rule.options))];
    options.sort((one, other) => order.indexOf(one.value) - order.indexOf(other.value));
  }

  return { syncSelectedSensors };
}

/** The same for as long as a page stands. */
export function useSensorSelection(
  counts: Readonly<Ref<RecordCounts>>,
  selection: Pick<SensorSelection, 'optionsSensor' | 'selectedSensor' | 'rules'>,
): void {
  const { syncSelectedSensors } = createSensorSelection();
  // Empty at first, so that a kept choice takes in what has begun to arrive since the page was left.
  const previousCounterKeys: string[] = [];
  watch(counts, (counter) => syncSelectedSensors({ ...selection, counter, previousCounterKeys }), {
    immediate: true,
  });
}
