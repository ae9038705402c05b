// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { mountInApp } from '../../../tests/ui/mount';
import KOptionsToggler from './KOptionsToggler.vue';
import KOverlay from './KOverlay.vue';
import KPage from './KPage.vue';

test.each([
  [{}, ''],
  [{ isLoading: true }, 'loading areaa paragraphfirst linesecond line'],
  [{ isDisplayed: true }, 'a paragraphfirst linesecond lineoverlay area'],
])('KOverlay with %j', (states, text) => {
  const overlay = mountInApp(KOverlay, {
    props: { ...states, message: ['a paragraph', ['first line', 'second line']] },
    slots: { loading: () => 'loading area', overlay: () => 'overlay area' },
  });
  // `text()` puts no space between elements, hence "areaa". The loading slot comes before the
  // message and the overlay slot after it. Without either state even the message is absent.
  expect(overlay.text()).toBe(text);
});

test('KPage creates its content even if it is covered, but the content cannot be reached', () => {
  const page = mountInApp(KPage, {
    props: { label: 'Setup', isDisabled: true, disabledMessage: ['Connect to an instrument'] },
    slots: { default: () => 'content' },
  });
  expect(page.find('h1').text()).toBe('Setup');
  // `inert` takes everything inside out of reach of mouse, keyboard and screen readers, while the
  // content stays mounted and keeps its state. The message has to be outside of it to be readable.
  expect(page.find('[inert]').text()).toContain('content');
  expect(page.find('.k-overlay').text()).toBe('Connect to an instrument');
  expect(page.find('.footer').exists()).toBe(false);
});

test('KOptionsToggler shows a choice only after the caller has applied it', async () => {
  const options = [
    { value: true, label: 'On' },
    { value: false, label: 'Off' },
  ];
  const toggler = mountInApp(KOptionsToggler, { props: { options, modelValue: false } });
  const pressed = () => toggler.findAll('[aria-pressed=true]').map((button) => button.text());
  // The click only emits the wanted value. "Off" stays pressed because `modelValue` is still
  // false, so a caller that refuses the change needs no reset. Only the new prop moves the mark to
  // "On".
  await toggler.findAll('button')[0].trigger('click');
  expect(toggler.emitted('update:modelValue')).toEqual([[true]]);
  expect(pressed()).toEqual(['Off']);
  await toggler.setProps({ modelValue: true });
  expect(pressed()).toEqual(['On']);
});
