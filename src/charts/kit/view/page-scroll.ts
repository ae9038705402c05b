/**
 * Returns whether a turn of the wheel over a chart belongs to the page, because the page is higher than its window and has
 * to scroll. With the Ctrl key, the wheel always belongs to the chart; a touchpad reports a pinch in the same way.
 */
export function isForPage({ ctrlKey, currentTarget }: WheelEvent): boolean {
  return !ctrlKey && isInScrollingPage(currentTarget as Element);
}

/**
 * Lets a vertical stroke of a finger over a chart scroll the page, if the page has to scroll. The chart then receives no
 * movements of that finger. Every other stroke belongs to the chart. The chart needs the style `touch-action: pan-y`.
 *
 * @param isHeld whether the finger has grabbed a part of the chart that it can drag up and down
 */
export function shareStrokes(chart: HTMLElement, isHeld = () => false): void {
  let start = { clientX: 0, clientY: 0 };
  /** Undefined until the finger has moved far enough to have a direction. */
  let isForChart: boolean | undefined;

  // The browser sends each of these events after the pointer event of the same movement.
  chart.addEventListener(
    'touchstart',
    ({ touches }) => {
      isForChart = touches.length > 1 || isHeld() || !isInScrollingPage(chart) || undefined;
      start = touches[0];
    },
    { passive: true },
  );
  chart.addEventListener(
    'touchmove',
    (event) => {
      const { clientX, clientY } = event.touches[0];
      isForChart ??= Math.abs(clientX - start.clientX) > Math.abs(clientY - start.clientY);
      if (isForChart && event.cancelable) event.preventDefault(); // otherwise the browser would scroll
    },
    { passive: false },
  );
  chart.addEventListener(
    'pointermove',
    (event) => {
      if (event.pointerType === 'touch' && !isForChart) event.stopImmediatePropagation();
    },
    { capture: true },
  );
}

/** Hides all fingers but the first from a chart: two of them would move it back and forth. */
export function ignoreFurtherFingers(chart: HTMLElement): void {
  for (const type of ['pointerdown', 'pointermove', 'pointerup', 'pointercancel', 'pointerleave'] as const) {
    chart.addEventListener(type, (event) => event.isPrimary || event.stopImmediatePropagation(), {
      capture: true,
    });
  }
}

function isInScrollingPage(chart: Element): boolean {
  let element = chart.parentElement;
  while (element && !scrollsVertically(element)) element = element.parentElement;
  return element !== null;
}

function scrollsVertically(element: Element): boolean {
  const hidden = element.scrollHeight - element.clientHeight;
  return hidden > 1 && ['auto', 'scroll'].includes(getComputedStyle(element).overflowY);
}
