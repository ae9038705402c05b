import { watch, type Ref } from 'vue';
import { type TableOption } from '../../../app';
import { camelToWords } from '../../../core';
import type { RecordClassName, RecordCounts } from '../../../device';

/** A card or a chart that the user can choose. */
export interface SensorOption {
  /** The name by which it is chosen. */
  option: string;
  /** Its place in the menu, whose order differs from the display order. */
  menuPlace: number;
  className: RecordClassName;
  /** The record class that it shows while there are no INS records. */
  classWithoutIns?: RecordClassName;
}

/** The options that become available with a record class. */
export interface SensorSelectionRule {
  readonly counter: RecordClassName;
  /** In display order. */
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

/** Lists that the caller owns, so that a choice can outlive its page. They are changed in place. */
interface SensorSelection {
  /** The number of records of each class. */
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

/** Adapts the selection to the arriving records: new options are selected, and options without records are removed. */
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

/** Adapts the selection as long as a page is open. */
export function useSensorSelection(
  counts: Readonly<Ref<RecordCounts>>,
  selection: Pick<SensorSelection, 'optionsSensor' | 'selectedSensor' | 'rules'>,
): void {
  const { syncSelectedSensors } = createSensorSelection();
  // Initially empty, so that classes that began to arrive while the page was closed are added to a kept selection.
  const previousCounterKeys: string[] = [];
  watch(counts, (counter) => syncSelectedSensors({ ...selection, counter, previousCounterKeys }), {
    immediate: true,
  });
}
