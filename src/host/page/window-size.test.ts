/*
 * Runs fitWindow with stubbed window sizes and navigation types, and compares the complete list of
 * resizeTo calls, so a second call would fail too.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { fitWindow } from './window-size';

afterEach(() => void vi.unstubAllGlobals());

// In the first two rows, the frame is 16 by 39 pixels (1200 - 1184, 800 - 761), which gives 1216
// by 839. The zoomed rows differ by -591 and 109, beyond the limit of 40, and 1600 exceeds 1240.
it.each([
  ['a new window with a frame', 'navigate', [1200, 800], [1184, 761], [1216, 839]],
  ['a new window on a small screen', 'navigate', [1024, 728], [1008, 689], [1216, 839]],
  ['a zoom of 67 %', 'navigate', [1200, 800], [1791, 1194], undefined],
  ['a zoom of 110 %', 'navigate', [1200, 800], [1091, 727], undefined],
  ['a maximized window', 'navigate', [1600, 1000], [1600, 975], undefined],
  ['a reloaded page', 'reload', [1200, 800], [1200, 780], undefined],
])('corrects the size only if it knows the frame: %s', (_case, type, outer, inner, expected) => {
  const resizeTo = vi.fn();
  vi.stubGlobal('performance', { getEntriesByType: () => [{ type }] });
  const [outerWidth, outerHeight, innerWidth, innerHeight] = [...outer, ...inner];
  for (const [name, value] of Object.entries({ outerWidth, outerHeight, innerWidth, innerHeight, resizeTo }))
    vi.stubGlobal(name, value);
  fitWindow();
  expect(resizeTo.mock.calls).toEqual(expected ? [expected] : []);
});
