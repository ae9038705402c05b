// @vitest-environment happy-dom
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { replaceBrowserFunctions } from './browser-functions';

beforeAll(replaceBrowserFunctions);
afterEach(() => void vi.restoreAllMocks());

/** Right-clicks at 10, 10 in an element with this HTML. Returns whether the browser opens its menu. */
function opensMenu(html: string): boolean {
  document.body.innerHTML = html;
  const options = { bubbles: true, cancelable: true, clientX: 10, clientY: 10 };
  const element = document.body.querySelector('.target')!;
  element.dispatchEvent(new PointerEvent('pointerdown', options));
  return element.dispatchEvent(new MouseEvent('contextmenu', options));
}

function selectText(left: number, right: number): void {
  const rectangles = [{ left, right, top: 0, bottom: 20 }];
  const selection = { isCollapsed: false, getRangeAt: () => ({ getClientRects: () => rectangles }) };
  vi.spyOn(globalThis, 'getSelection').mockReturnValue(selection as unknown as Selection);
}

it.each([
  [false, '<p class="target">'],
  [false, '<a class="target" href="#/charts">'],
  [false, '<input class="target" type="file">'],
  [true, '<input class="target" type="password">'],
  [true, '<textarea class="target">'],
])("opens the browser's menu: %s in %s", (isOpen, html) => expect(opensMenu(html)).toBe(isOpen));

it("opens the browser's menu on selected text, but not beside it", () => {
  selectText(0, 50);
  expect(opensMenu('<p class="target">')).toBe(true);
  selectText(20, 50);
  expect(opensMenu('<p class="target">')).toBe(false);
});
