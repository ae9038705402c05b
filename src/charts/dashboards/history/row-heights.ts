/** Heights in pixels of an X axis and of a title. */
export const X_AXIS_HEIGHT = 45;
const TITLE_HEIGHT = 32;
/** Height of a hidden row: so small that the dashboard hides the row. */
const HIDDEN_HEIGHT = 0.00001;

interface Row {
  isShown: boolean;
  hasTitle: boolean;
}

/** Returns the heights of the rows: all plots have the same height, plus the space for the row's axis and title. */
export function rowHeights(rows: readonly Row[], height: number, areLinked: boolean): number[] {
  const shown = rows.filter(({ isShown }) => isShown);
  const lowest = rows.findLastIndex(({ isShown }) => isShown);
  const titles = areLinked
    ? Number(rows[0]?.hasTitle ?? false)
    : shown.filter(({ hasTitle }) => hasTitle).length;
  const axes = areLinked ? 1 : shown.length;
  const room = height - axes * X_AXIS_HEIGHT - titles * TITLE_HEIGHT;
  const plot = Math.max(1, Math.round(room / shown.length));
  return rows.map(({ isShown, hasTitle }, index) => {
    if (!isShown) return HIDDEN_HEIGHT;
    const axis = index === lowest || !areLinked ? X_AXIS_HEIGHT : 0;
    const title = hasTitle && (index === 0 || !areLinked) ? TITLE_HEIGHT : 0;
    return plot + axis + title;
  });
}
