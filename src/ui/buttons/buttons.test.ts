// @vitest-environment happy-dom
import { QDialog } from 'quasar';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { h, nextTick } from 'vue';
import { createRouter, createWebHashHistory } from 'vue-router';
import { mountInApp } from '../../../tests/ui/mount';
import KButton from './KButton.vue';
import KIconMessage from './KIconMessage.vue';
import KMessageBanner from './KMessageBanner.vue';

describe('KButton', () => {
  // The variant supplies the color negative and the outline. The caller's color replaces only the
  // first of these, so the outline stays. The class for the inverted look still follows the
  // variant: it is negative although the color is now positive.
  test("a caller's attributes override those of the variant, and classes are combined", () => {
    const button = mountInApp(KButton, {
      props: { variant: 'outlineNegative', isInverted: true, label: 'Go' },
      attrs: { color: 'positive', class: 'mine' },
    });
    expect(button.classes()).toEqual(
      expect.arrayContaining(['q-btn--outline', 'text-positive', 'negative-inverted', 'mine']),
    );
    expect(button.classes()).not.toContain('text-negative');
  });

  test('follows a change of its variant', async () => {
    const button = mountInApp(KButton, { props: { variant: 'primary' } });
    // The variant `primary` has the theme color `secondary`, hence this class name.
    expect(button.classes()).toContain('bg-secondary');
    await button.setProps({ variant: 'outlineNegative' });
    expect(button.classes()).toEqual(expect.arrayContaining(['q-btn--outline', 'text-negative']));
  });

  // An icon alone gives a screen reader nothing to read, so the tooltip's text becomes the name.
  // If both props are set, `tooltip.label` wins over `tooltipLabel`.
  test('a button without a label is named by its tooltip', () => {
    const button = mountInApp(KButton, {
      props: { tooltip: { label: 'Clear log' }, tooltipLabel: 'Not this' },
      attrs: { icon: 'fa-thin fa-trash' },
    });
    expect(button.attributes('aria-label')).toBe('Clear log');
    expect(button.find('svg').exists()).toBe(true);
  });

  test('a link to a page shows no address under the pointer, even after a change', async () => {
    const routes = ['/', '/charts', '/tables'].map((path) => ({ path, component: { render: () => null } }));
    // With hash history the addresses start with "#", which is how `hideAddress` recognizes a page
    // of the application.
    const router = createRouter({ history: createWebHashHistory(), routes });
    const link = mountInApp(KButton, { attrs: { to: '/charts' }, plugins: [router] });
    // A new target makes the router link render a new address, so removing it once after mounting
    // would not be enough.
    await link.setProps({ to: '/tables' });
    // An anchor without an address loses its link role and its place in the tab order, so both
    // must be set explicitly.
    expect(link.attributes()).toMatchObject({ role: 'link', tabindex: '0' });
    expect(link.attributes('href')).toBeUndefined();
    await link.trigger('click');
    // The router navigates asynchronously, so the new path is not there yet when the click
    // returns.
    await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/tables'));
  });

  test('Escape closes the dialog even if a tooltip is visible', async () => {
    vi.useFakeTimers();
    const closed = vi.fn();
    const content = () => h(KButton, { label: 'Save', tooltipLabel: 'Save to file' });
    mountInApp(QDialog, { props: { modelValue: true, onHide: closed }, slots: { default: content } });
    // Lets the dialog finish opening before the pointer reaches the button inside it.
    await vi.runAllTimersAsync();
    document.querySelector('.q-dialog .q-btn')!.dispatchEvent(new Event('pointerenter'));
    await vi.advanceTimersByTimeAsync(1000);
    expect(document.querySelector('.q-tooltip')?.textContent).toBe('Save to file');
    // Quasar acts on Escape when the key is released, and only if it saw the key go down before.
    // It compares `keyCode`, so `key` alone would not do.
    for (const type of ['keydown', 'keyup']) {
      dispatchEvent(new KeyboardEvent(type, { key: 'Escape', keyCode: 27 }));
      await nextTick();
    }
    await vi.advanceTimersByTimeAsync(1000);
    // Real timers return before the final check, so a failure there does not leave fake ones to
    // the next test.
    vi.useRealTimers();
    // One comparison covers both effects of the single key press: the tooltip is gone, and the
    // dialog was hidden exactly once.
    expect([document.querySelector('.q-tooltip'), closed.mock.calls.length]).toEqual([null, 1]);
  });
});

test('the tooltip of a clicked button stays closed until the pointer returns', async () => {
  vi.useFakeTimers();
  const button = mountInApp(KButton, { props: { tooltipLabel: 'Pause' } });
  // Sends the events in order, then waits a second, which is long enough for a tooltip to open or
  // close. Without events it only lets the time pass. The calls below build on each other: each
  // starts from the pointer position and the tooltip state that the previous one left.
  const tooltipAfter = async (...events: string[]) => {
    for (const event of events) await button.trigger(event);
    await vi.advanceTimersByTimeAsync(1000);
    return document.querySelector('.q-tooltip')?.textContent;
  };
  expect(await tooltipAfter('pointerenter')).toBe('Pause');
  expect(await tooltipAfter('click')).toBeUndefined();
  expect(await tooltipAfter('pointerleave', 'pointerenter', 'click')).toBeUndefined(); // clicked before it could open
  expect(await tooltipAfter('pointerleave', 'pointerenter')).toBe('Pause');
  expect(await tooltipAfter('click')).toBeUndefined();
  // After a click with the keyboard, Quasar moves the visible focus inside the button.
  const helper = button.find('.q-focus-helper').element;
  // Makes the helper match whatever selector it is asked about, so the focus counts as visible
  // regardless of what the test DOM computes.
  vi.spyOn(helper, 'matches').mockReturnValue(true);
  // `relatedTarget` says that the focus came from the button itself, and `bubbles` lets the event
  // reach listeners on the button. Such a move inside the button must not reopen the tooltip.
  helper.dispatchEvent(new FocusEvent('focusin', { bubbles: true, relatedTarget: button.element }));
  expect(await tooltipAfter()).toBeUndefined();
  vi.useRealTimers();
});

describe('KMessageBanner', () => {
  test('shows the message as plain text, and a click on its buttons does not reach the surrounding row', async () => {
    const rowClicked = vi.fn();
    const dismissed = vi.fn();
    const row = mountInApp({
      render: () =>
        h('div', { onClick: rowClicked }, [
          h(KMessageBanner, {
            message: 'ERROR\n<img src=x>',
            dismissLabel: 'Leave it',
            onDismiss: dismissed,
          }),
        ]),
    });
    // If the message were inserted as HTML, there would be an image element and the tag would be
    // missing from the text. Both are checked.
    expect(row.find('img').exists()).toBe(false);
    expect(row.text()).toContain('<img src=x>');
    // Only `dismissLabel` is given, so there is no button for confirming.
    expect(row.findAll('button')).toHaveLength(1);
    await row.find('button').trigger('click');
    expect(dismissed).toHaveBeenCalledOnce();
    expect(rowClicked).not.toHaveBeenCalled();
  });
});

describe('KIconMessage', () => {
  beforeEach(() => {
    // `shownMessage` searches the whole document, so a banner left by an earlier test would be
    // found too.
    document.body.innerHTML = '';
    vi.useFakeTimers();
  });
  afterEach(() => void vi.useRealTimers());

  const shownMessage = (): string | undefined => document.querySelector('.banner')?.textContent ?? undefined;

  test('opens after a delay when the pointer is on it, and closes when the pointer leaves', async () => {
    const icon = mountInApp(KIconMessage, { props: { message: 'Blank when unknown', showOnHover: true } });
    const button = icon.find('button');

    // The pointer leaves after 150 ms, before the message is due. The further second gives a timer
    // that was not cancelled the time to open it.
    await button.trigger('mouseenter');
    vi.advanceTimersByTime(150);
    await button.trigger('mouseleave');
    vi.advanceTimersByTime(1000);
    await nextTick();
    expect(shownMessage()).toBeUndefined();

    await button.trigger('mouseenter');
    // 250 ms are enough to open the message. Advancing the fake clock only changes the state; Vue
    // updates the page in the following tick.
    vi.advanceTimersByTime(250);
    await nextTick();
    expect(shownMessage()).toBe('Blank when unknown');

    await button.trigger('mouseleave');
    vi.advanceTimersByTime(1000);
    await nextTick();
    expect(shownMessage()).toBeUndefined();
  });

  test('does not open after it was unmounted', async () => {
    const icon = mountInApp(KIconMessage, { props: { message: 'Late', showOnHover: true } });
    await icon.find('button').trigger('mouseenter');
    icon.unmount();
    // No timer may be left: the pending one would otherwise run for a component that is gone.
    expect(vi.getTimerCount()).toBe(0);
  });
});
