import type { CellColumn, MaskColumn } from './types';

/** Returns a copy of the column in which the masked cells are empty. */
export function maskColumn(column: CellColumn, mask: MaskColumn): CellColumn {
  const masked = column.slice();
  for (let row = 0; row < masked.length; row++) if (!mask[row]) masked[row] = -Infinity;
  return masked;
}

/**
 * Returns the matrix to draw, and a buffer that the caller passes as `storedMask` the next time. Without a mask, or if
 * masking is switched off, the matrix contains the unchanged values.
 */
export function applyHeatmapMask(
  values: readonly CellColumn[],
  mask: readonly MaskColumn[] | undefined,
  storedMask: Float32Array[] | undefined,
  isEnabled: boolean,
): { values: readonly CellColumn[]; storedMask?: Float32Array[] } {
  if (!mask || !isEnabled) return { values };
  if (mask.length === 0) throw new Error('no data supplied');
  if (mask.length !== values.length || mask[0].length !== values[0].length) {
    throw new Error('mask not shape as values');
  }
  const fits = storedMask?.length === values.length && storedMask[0].length === values[0].length;
  const masked = fits ? storedMask : values.map(({ length }) => new Float32Array(length));
  values.forEach((column, index) => {
    const shown = mask[index];
    for (let row = 0; row < column.length; row++) masked[index][row] = shown[row] ? column[row] : -Infinity;
  });
  return { values: masked, storedMask: masked };
}
