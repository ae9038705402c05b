// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { defineComponent, shallowRef } from 'vue';
import { mountInApp } from '../../../tests/ui/mount';
import { confirm } from './confirm';

vi.mock('../../device', () => ({ useInstrumentStore: () => ({ changeCount: 0 }) }));

const work = shallowRef<string[]>([]);
const ask = () =>
  work.value.length > 0
    ? { title: 'Disconnect', message: work.value.join(' '), confirmLabel: 'Disconnect' }
    : undefined;

beforeEach(() => {
  const page = mountInApp(defineComponent({ render: () => null })); // installs the dialogs
  return () => page.unmount();
});

const dialogText = () => document.querySelector('.question')?.textContent ?? '';
const press = (label: string) =>
  [...document.querySelectorAll<HTMLElement>('.question button')]
    .find((button) => button.textContent === label)!
    .click();

it('names the work that still runs, and closes as soon as none is left', async () => {
  work.value = ['A file is being downloaded.', 'A recording is running.'];
  const answer = confirm(ask);
  await vi.waitFor(() =>
    expect(dialogText()).toContain('A file is being downloaded. A recording is running.'),
  );
  work.value = ['A recording is running.'];
  await vi.waitFor(() => expect(dialogText()).not.toContain('downloaded'));

  work.value = [];
  expect(await answer).toBe(false);
  await vi.waitFor(() => expect(dialogText()).toBe(''));
});

it.each([
  ['Disconnect', true],
  ['Cancel', false],
])('%s answers %s', async (label, isAgreed) => {
  work.value = ['A recording is running.'];
  const answer = confirm(ask);
  await vi.waitFor(() => press(label));
  expect(await answer).toBe(isAgreed);
  await vi.waitFor(() => expect(dialogText()).toBe(''));
});
