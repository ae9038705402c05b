// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { reactive } from 'vue';
import { mountInApp } from '../../../../tests/ui/mount';
import ReconnectRequired from './ReconnectRequired.vue';

/**
 * A reactive object, because the dialog under test has to update when a member changes, as the
 * real store would make it do. All three tests share it.
 */
const connection = reactive({
  reconnectRequired: true,
  reconnect: vi.fn<() => Promise<void>>(),
  disconnect: vi.fn(async () => {}),
  resetReconnectRequiredFlag: () => (connection.reconnectRequired = false),
});
/**
 * The factory for the core module reads this mock as soon as it runs, which is before the
 * constants below are set, so it must be hoisted. The two stores are read only inside functions
 * that are called later.
 */
const reportFailure = vi.hoisted(() => vi.fn());
const advice = reactive<{ writing?: string }>({});
vi.mock('../../../app', () => ({ useUpgradeAdviceStore: () => advice }));
vi.mock('../../../core', () => ({ reportFailure, LogMap: {} }));
vi.mock('../../../device', () => ({ useConnectionStore: () => connection }));

const isAsking = () => document.body.textContent.includes('Would you like to reconnect now?');
/**
 * Waits for the question first, since the dialog doesn't appear at once after mounting. The search
 * covers the whole document, so an earlier dialog must be unmounted before the next one is
 * mounted. A label that no button has makes the click throw.
 */
async function press(label: string): Promise<void> {
  await vi.waitFor(() => expect(isAsking()).toBe(true));
  [...document.querySelectorAll('button')].find((button) => button.textContent.includes(label))!.click();
}

it('lets the user cancel an endless reconnect, and closes after a failed one', async () => {
  const dialog = mountInApp(ReconnectRequired);
  // This promise never settles, so nothing but the user's refusal can close the dialog.
  connection.reconnect.mockReturnValueOnce(new Promise(() => {}));
  await press('Yes, reconnect');
  await vi.waitFor(() => expect(connection.reconnect).toHaveBeenCalled());
  await press('No, do not reconnect');
  await vi.waitFor(() => expect(isAsking()).toBe(false));
  expect(connection.disconnect).toHaveBeenCalled();
  dialog.unmount();

  // The flag outlives a dialog, so it is set again before each further mount.
  connection.reconnectRequired = true;
  const next = mountInApp(ReconnectRequired);
  connection.reconnect.mockRejectedValueOnce(new Error('No previous connection found'));
  await press('Yes, reconnect');
  await vi.waitFor(() => expect(isAsking()).toBe(false));
  // Counts over both halves, as the mock is not cleared between them: the cancelled attempt
  // reports nothing, the rejected one reports once.
  expect(reportFailure).toHaveBeenCalledTimes(1);
  next.unmount();
});

it('shows no advice about another instrument while reconnecting', async () => {
  connection.reconnectRequired = true;
  const dialog = mountInApp(ReconnectRequired);
  // The advice arrives only once the attempt has begun, and the pending promise keeps the dialog
  // in that state for the check.
  connection.reconnect.mockImplementationOnce(() => {
    advice.writing = 'An instrument that is not identified yet may still be writing its firmware';
    return new Promise(() => {});
  });
  await press('Yes, reconnect');
  // The spinner proves that the waiting state is rendered. Without this wait, the missing text
  // would prove nothing.
  await vi.waitFor(() => expect(document.querySelector('.q-btn .q-spinner')).not.toBeNull());
  expect(document.body.textContent).not.toContain('its firmware');
  dialog.unmount();
});

it('asks to keep an instrument powered that may still be writing its firmware', async () => {
  advice.writing = 'The instrument may still be writing its firmware';
  connection.reconnectRequired = true;
  const dialog = mountInApp(ReconnectRequired);
  // The store's text has no full stop, so the dialog has to add it together with the request.
  await vi.waitFor(() => expect(document.body.textContent).toContain('its firmware. Keep it powered.'));
  dialog.unmount();
});
