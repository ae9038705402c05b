// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { nextTick } from 'vue';
import { mountInApp } from '../../../tests/ui/mount';
import KMacOsWindowControls from './KMacOsWindowControls.vue';
import KWindowControls from './KWindowControls.vue';

test.each([
  ['KWindowControls', KWindowControls, ['minimize', 'toggle-window-size', 'close-app']],
  ['KMacOsWindowControls', KMacOsWindowControls, ['close-app', 'minimize', 'toggle-window-size']],
])('%s emits one event for each button', async (_name, component, events) => {
  const controls = mountInApp(component);
  for (const button of controls.findAll('button')) await button.trigger('click');
  expect(events.map((event) => controls.emitted(event)?.length)).toEqual([1, 1, 1]);
  expect(Object.keys(controls.emitted()).filter((event) => event !== 'click')).toEqual(events);
});

test('the round buttons are colored while the window has the focus or the pointer is on them', async () => {
  vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  const controls = mountInApp(KMacOsWindowControls);
  const isColored = async () => (await nextTick(), controls.classes().includes('colored'));
  expect(await isColored()).toBe(false);
  window.dispatchEvent(new Event('focus'));
  expect(await isColored()).toBe(true);
  window.dispatchEvent(new Event('blur'));
  expect(await isColored()).toBe(false);
  await controls.trigger('mouseenter');
  expect(await isColored()).toBe(true);
  expect(controls.findAll('svg')).toHaveLength(3);
});
