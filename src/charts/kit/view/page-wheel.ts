/**
 * Returns whether a turn of the wheel over a chart belongs to the page, because the page is higher than its window and has
 * to scroll. With the Ctrl key, the wheel always belongs to the chart; a touchpad reports a pinch in the same way.
 */
export function isForPage({ ctrlKey, currentTarget }: WheelEvent): boolean {
  if (ctrlKey) return false;
  let element = (currentTarget as Element).parentElement;
  while (element && !scrollsVertically(element)) element = element.parentElement;
  return element !== null;
}

function scrollsVertically(element: Element): boolean {
  const hidden = element.scrollHeight - element.clientHeight;
  return hidden > 1 && ['auto', 'scroll'].includes(getComputedStyle(element).overflowY);
}
