// @vitest-environment happy-dom
import { beforeEach, describe, expect, it } from 'vitest';
import { reactive } from 'vue';
import { mountInApp } from '../../../../tests/ui/mount';
import type { TableOption } from '../../../app';
import SelectMulti from './SelectMulti.vue';
import { createSensorSelection, selectionRules } from './sensor-selection';

/** In display order. */
const rules = selectionRules([
  { option: 'Heading', menuPlace: 5, className: 'InsDataV2', classWithoutIns: 'AhrsDataV2' },
  { option: 'FastPressure', menuPlace: 1, className: 'FastPressureData' },
  { option: 'Altimeter', menuPlace: 2, className: 'AltimeterData' },
  { option: 'Accelerometer', menuPlace: 3, className: 'ImuData' },
  { option: 'Gyro', menuPlace: 4, className: 'ImuData' },
]);

describe('choice of sensors', () => {
  const { syncSelectedSensors } = createSensorSelection();
  let selection: { optionsSensor: TableOption[]; selectedSensor: string[]; previousCounterKeys: string[] };
  // The lists carry the state from one `sync` to the next, so every test needs new ones.
  beforeEach(() => (selection = { optionsSensor: [], selectedSensor: [], previousCounterKeys: [] }));

  function sync(...classNames: string[]): string[] {
    const counter = new Map(classNames.map((name) => [name, { count: 1 }]));
    // The spread copies the object but shares its lists. The test sees the result only because the
    // lists are changed in place.
    syncSelectedSensors({ ...selection, counter, rules });
    return selection.optionsSensor.map(({ label }) => label);
  }

  it('offers and selects sensors whose records arrive, in menu order, and removes the others', () => {
    // Without INS records, the heading comes from AhrsDataV2. ImuData alone brings two sensors.
    expect(sync('AhrsDataV2', 'ImuData')).toEqual(['Accelerometer', 'Gyro', 'Heading']);
    expect(sync('AhrsDataV2', 'ImuData', 'InsDataV2', 'FastPressureData')).toEqual([
      'Fast pressure',
      'Accelerometer',
      'Gyro',
      'Heading',
    ]);
    expect(sync('ImuData')).toEqual(['Accelerometer', 'Gyro']);
    expect(selection.selectedSensor).toEqual(['Accelerometer', 'Gyro']);
    expect(sync()).toEqual([]);
    expect(selection.selectedSensor).toEqual([]);
  });

  it('does not select a deselected sensor again when other records arrive', () => {
    sync('ImuData');
    selection.selectedSensor.splice(1);
    sync('ImuData');
    sync('ImuData', 'AltimeterData');
    // The gyro stays deselected because ImuData was already known at the later calls. The
    // altimeter is new and is appended, so the selection is not in menu order, unlike the options.
    expect(selection.selectedSensor).toEqual(['Accelerometer', 'Altimeter']);
  });
});

describe('SelectMulti', () => {
  const options = ['Altimeter', 'Gyro', 'Pitch', 'Roll', 'Heading'].map((label) => ({ label, value: label }));

  // The names follow the order of the options, not of the selection. After three names, only the
  // number of the others is shown: 5 - 3 = 2.
  it.each([
    [[], 'Select'],
    [['Roll', 'Gyro'], 'Gyro, Roll'],
    [options.map(({ value }) => value), 'Altimeter, Gyro, Pitch (+2)'],
  ])('with %j reads "%s"', (modelValue, text) => {
    const select = mountInApp(SelectMulti, { props: { modelValue, options } });
    expect(select.text()).toBe(text);
  });

  it('adds and removes a clicked row in the list itself', async () => {
    // No handler passes a new list back, so the clicks must change this one itself.
    const selected = reactive(['Pitch']);
    const select = mountInApp(SelectMulti, { props: { modelValue: selected, options } });
    await select.trigger('click');
    // Quasar renders an open menu outside the component's own element, so the rows are searched in
    // the whole document.
    const rows = document.querySelectorAll<HTMLElement>('.q-menu .q-item');
    rows[0].click();
    rows[2].click();
    // The first row adds the altimeter, and the third removes the pitch that was selected before.
    expect(selected).toEqual(['Altimeter']);
  });
});
