// @vitest-environment happy-dom
import { describe, expect, test, vi } from 'vitest';
import { nextTick } from 'vue';
import { mountInApp } from '../../../tests/ui/mount';
import KDateTime from './KDateTime.vue';
import KInput from './KInput.vue';
import KNumberRange from './KNumberRange.vue';
import KTimestampRange from './KTimestampRange.vue';

describe('KInput', () => {
  test('a number field emits numbers, and null if it is empty', async () => {
    const field = mountInApp(KInput, { props: { modelValue: 1, type: 'number' } });
    // Each `setValue` raises one input event, and each of the two gives one emission: "1.5"
    // arrives as the number 1.5, and the empty text as null rather than 0 or "".
    await field.find('input').setValue('1.5');
    await field.find('input').setValue('');
    expect(field.emitted('update:modelValue')).toEqual([[1.5], [null]]);
  });

  test('accepts a decimal comma, and keeps and reports a text that is not a number', async () => {
    const field = mountInApp(KInput, { props: { modelValue: 1, type: 'number' } });
    const input = field.find('input');
    const states = [];
    for (const text of ['2,5', '1.234,5', '-', '-7']) {
      await input.trigger('focusin');
      await input.setValue(text);
      await input.trigger('focusout');
      // The focused class can outlast the focusout event, because Quasar handles the loss of focus
      // with a delay. Without the wait, the text and the error would be read before the field has
      // settled.
      await vi.waitUntil(() => !field.find('.q-field--focused').exists());
      states.push([input.element.value, field.find('.q-field__bottom').exists()]);
    }
    expect(states).toEqual([
      ['2.5', false],
      ['1.234,5', true],
      ['-', true],
      ['-7', false],
    ]);
    // Four texts give three events: "1.234,5" and "-" both count as NaN, and the second NaN in a
    // row is not reported again. `toEqual` treats NaN as equal to itself.
    expect(field.emitted('update:modelValue')).toEqual([[2.5], [NaN], [-7]]);
  });

  test('keeps the typed text if the caller rounds the number, and follows all other changes', async () => {
    const field = mountInApp(KInput, {
      props: {
        modelValue: 1,
        type: 'number',
        'onUpdate:modelValue': (value: number) => field.setProps({ modelValue: Math.round(value) }),
      },
    });
    const input = field.find('input');
    // "2,6" is emitted as 2.6 and comes back as 3. That answer belongs to the user's own entry, so
    // the text must not jump to "3" while it is being typed.
    await input.setValue('2,6');
    expect([(field.props() as { modelValue: number }).modelValue, input.element.value]).toEqual([3, '2,6']);
    // This text is no number, so the handler gets NaN and `Math.round` hands NaN back. The 8 that
    // follows is not an answer to an entry and has to replace the text.
    await input.setValue('1o5');
    await field.setProps({ modelValue: 8 });
    expect(input.element.value).toBe('8');
  });

  test('the step buttons continue from the typed number, by the step and up to the limit of the field', async () => {
    const field = mountInApp(KInput, {
      props: {
        modelValue: 9,
        type: 'number',
        'onUpdate:modelValue': (modelValue: unknown) => field.setProps({ modelValue }),
      },
      attrs: { step: 0.5, max: 10, min: 0 },
    });
    const input = field.find('input');
    // "9.0" is the number that the field already holds, so it raises no event. The list of
    // emissions below therefore starts with 9.5.
    await input.setValue('9.0');
    // From 9 the clicks lead to 9.5 and 10. The third click is already at `max`: it changes
    // nothing and emits nothing.
    for (const shown of ['9.5', '10', '10']) {
      await field.find('.steps button').trigger('click');
      expect(input.element.value).toBe(shown);
    }
    expect(field.emitted('update:modelValue')).toEqual([[9.5], [10]]);
  });

  test('a field without a step changes by 1', async () => {
    const field = mountInApp(KInput, {
      props: { modelValue: 1.1, type: 'number' },
      attrs: { step: 'any', max: 3 },
    });
    const [up, down] = field.findAll('.steps button');
    const shown = [];
    // 1.1 goes up to 2.1, then 3.1 is cut to the limit 3, and one step down from there gives 2,
    // not 2.1.
    for (const button of [up, up, down]) {
      await button.trigger('click');
      shown.push(field.find('input').element.value);
    }
    expect(shown).toEqual(['2.1', '3', '2']);
  });

  test.each([
    [
      { disable: true, type: 'number' },
      { isDisabled: false, steps: true },
    ],
    [
      { isDisabled: true, type: 'number' },
      { isDisabled: true, steps: false },
    ],
    [
      { isReadOnly: true, type: 'number' },
      { isDisabled: false, steps: false },
    ],
  ])('%j: only `isDisabled` and `isReadOnly` have an effect', (settings, expected) => {
    // `disable` is the name that Quasar's own fields use, and here it must neither disable the
    // input nor remove the buttons. A read-only field loses the buttons too, but its input is not
    // disabled.
    const field = mountInApp(KInput, { props: settings });
    expect({
      isDisabled: field.find('input').element.disabled,
      steps: field.find('.steps').exists(),
    }).toEqual(expected);
  });

  test('shows the range and the unit, and is named by its title', () => {
    const field = mountInApp(KInput, { props: { title: 'Depth', range: { min: 0, max: 100 }, unit: 'm' } });
    // `text()` joins neighboring elements without a space, hence "(0 - 100)m".
    expect(field.find('.end').text()).toBe('(0 - 100)m');
    expect(field.find('input').attributes('aria-label')).toBe('Depth');
  });
});

describe('KNumberRange', () => {
  test.each([
    [0, 360, 10, '123'],
    [0, 10, 1, '123'],
    [0, 1, 0.1, '123.5'],
    [0, 0.3, 0.01, '123.46'],
    [0.05, 0, 0.001, '123.457'],
    [5, 5, 1, '123'],
  ])('an interval from %d to %d steps by %s', async (start, end, step, shown) => {
    const range = mountInApp(KNumberRange, { props: { modelValue: { start, end } } });
    const [first] = range.findAll('input');
    // The step follows from the distance between the ends, whatever their order: in these cases it
    // is a tenth of the largest power of ten that fits in. 360 contains 100 and gives 10, 0.3
    // contains 0.1 and gives 0.01. Equal ends have no distance and give 1.
    await first.trigger('keydown', { key: 'ArrowUp' });
    expect(range.emitted('update:modelValue')).toEqual([[{ start: expect.closeTo(start + step, 9), end }]]);
    // The new interval is much wider, but the decimals still fit the first one: after a step of
    // 0.001 the field shows 123.457, after a step of 10 it shows 123.
    await range.setProps({ modelValue: { start: 123.4567, end: 0 } });
    expect(first.element.value).toBe(shown);
  });

  test('emits the entered number, and nothing for an incomplete entry', async () => {
    const range = mountInApp(KNumberRange, { props: { modelValue: { start: 0, end: 10 }, label: 'depth' } });
    const [first, second] = range.findAll('input');
    // An empty entry must not reach the caller as 0 or null, so the only event comes from the
    // second field. Its 1.234 is emitted with all decimals, although the arrow keys would step by
    // 1 here.
    await first.setValue('');
    await second.setValue('1.234');
    expect(range.emitted('update:modelValue')).toEqual([[{ start: 0, end: 1.234 }]]);
    expect(range.text()).toContain('Min depth');
  });
});

describe('KDateTime', () => {
  // The 250 milliseconds never appear in the text, which ends with the seconds. They reveal
  // whether a test has read the time back from the text. Months count from 0, so 5 is June.
  const time = Date.UTC(2025, 5, 17, 8, 41, 9, 250);
  const mountField = () => mountInApp(KDateTime, { props: { datetime: time, isUTC: true } });

  test('a time that does not exist stays in the field, with an error, until Escape', async () => {
    const field = mountField();
    const input = field.find('input');
    await input.trigger('focusin');
    // `Date` would silently turn February 30 into March 2. The field has to refuse the text
    // instead and emit nothing.
    await input.setValue('2025-02-30 10:00:00');
    await input.trigger('keydown', { key: 'Enter' });
    expect(field.text()).toContain('Enter a valid date and time.');
    expect(field.emitted('update:datetime')).toBeUndefined();
    await input.trigger('keydown', { key: 'Escape' });
    expect(input.element.value).toBe('2025-06-17 08:41:09');
    expect(field.find('.q-field--error').exists()).toBe(false);
  });

  test('arrow keys change a part of the text, and Enter applies it', async () => {
    const field = mountField();
    const input = field.find('input');
    // Position 6 lies between the two digits of the month in "2025-06-17", so the arrow key
    // changes 06 to 07 and leaves the day alone.
    input.element.setSelectionRange(6, 6);
    await input.trigger('keydown', { key: 'ArrowUp' });
    expect(input.element.value).toBe('2025-07-17 08:41:09');
    expect(field.emitted('update:datetime')).toBeUndefined();
    await input.trigger('keydown', { key: 'Enter' });
    // An edited text is applied as it reads, so the emitted time has no milliseconds.
    expect(field.emitted('update:datetime')).toEqual([[Date.UTC(2025, 6, 17, 8, 41, 9)]]);
  });

  test('Enter without a change keeps the milliseconds that the text does not show', async () => {
    const field = mountField();
    await field.find('input').trigger('keydown', { key: 'Enter' });
    expect(field.emitted('update:datetime')).toBeUndefined();
  });

  test('a time that changed while the field had the focus is not overwritten without an edit', async () => {
    const field = mountField();
    const input = field.find('input');
    // Both ways to finish an entry are tried, leaving the field and pressing Enter. Neither may
    // write the old text over the time that arrived in between. The second round ends two minutes
    // after 08:41:09.
    for (const [minutes, leave] of [
      [1, 'focusout'],
      [2, 'keydown'],
    ] as const) {
      await input.trigger('focusin');
      await field.setProps({ datetime: time + minutes * 60_000 });
      await input.trigger(leave, { key: 'Enter' });
    }
    expect(field.emitted('update:datetime')).toBeUndefined();
    expect(input.element.value).toBe('2025-06-17 08:43:09');
  });

  test('choosing the selected day again in the picker is no error', async () => {
    const field = mountField();
    await field.find('[role=button]').trigger('click');
    // The picker opens outside of the field's own element, so it is looked up in the whole
    // document, and only after it has been rendered.
    await vi.waitUntil(() => document.querySelector('.q-date__calendar-item .bg-primary'));
    // Quasar's date picker can take a click on the selected day as removing the selection, which
    // leaves no date to apply.
    document.querySelector<HTMLElement>('.q-date__calendar-item .bg-primary')!.click();
    await nextTick();
    expect(field.find('.q-field--error').exists()).toBe(false);
  });

  test('shows the same time in the other time zone', async () => {
    const field = mountInApp(KDateTime, { props: { datetime: time } });
    // Only the zone changes here, not `datetime`, so the text has to follow `isUTC` as well.
    await field.setProps({ isUTC: true });
    expect(field.find('input').element.value).toBe('2025-06-17 08:41:09');
  });
});

test('KTimestampRange counts from its origin and never orders its ends', async () => {
  const origin = Date.UTC(2025, 0, 1);
  const range = mountInApp(KTimestampRange, {
    props: { modelValue: { start: 0, end: 60_000 }, origin, isUTC: true },
  });
  const [first, second] = range.findAll('input');
  expect([first.element.value, second.element.value]).toEqual(['2025-01-01 00:00:00', '2025-01-01 00:01:00']);
  // Both values are milliseconds after `origin`. One minute before the origin is -60000, which is
  // less than the start of 0, and the two are emitted without being swapped.
  await second.setValue('2024-12-31 23:59:00');
  await second.trigger('keydown', { key: 'Enter' });
  expect(range.emitted('update:modelValue')).toEqual([[{ start: 0, end: -60_000 }]]);
});
