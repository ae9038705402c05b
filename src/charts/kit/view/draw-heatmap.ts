import { BLOCK_COLUMNS, type HeatmapBlock, type HeatmapSeriesModel } from '../model/heatmap-series';
import { toPixel } from '../scale';
import type { HeatmapPalette } from '../types';
import { cellsPerPixel, valueOfGroup, type CellGroup } from './cell-groups';
import type { Plot } from './plot';
import { packColor } from './packed-color';

/** The picture of one block of columns. Each of its pixels is a cell, or a group of cells that share a pixel on screen. */
interface Picture {
  canvas: OffscreenCanvas;
  context: OffscreenCanvasRenderingContext2D;
  group: CellGroup;
  palette: HeatmapPalette;
  /** Columns painted so far. */
  count: number;
}

const pictures = new WeakMap<HeatmapBlock, Picture>();

export function drawHeatmap(
  context: CanvasRenderingContext2D,
  { scaleX, scaleY }: Plot,
  heatmap: HeatmapSeriesModel,
): void {
  const { start, step } = heatmap.options;
  const { rows } = heatmap;
  if (rows === 0) return;
  // Whole pixels, so that there is no seam between neighboring blocks.
  const pixelX = (value: number) => Math.round(toPixel(scaleX, value));
  const top = Math.round(toPixel(scaleY, start.y));
  const bottom = Math.round(toPixel(scaleY, start.y + rows * step.y));
  const group = {
    columns: cellsPerPixel(toPixel(scaleX, start.x + step.x) - toPixel(scaleX, start.x), BLOCK_COLUMNS),
    rows: cellsPerPixel((bottom - top) / rows, rows),
  };
  let column = -heatmap.dropped;
  context.imageSmoothingEnabled = false;
  for (const block of heatmap.blocks) {
    const skipped = Math.max(0, -column);
    const left = pixelX(start.x + (column + skipped) * step.x);
    const right = pixelX(start.x + (column + block.count) * step.x);
    column += BLOCK_COLUMNS;
    if (Math.max(left, right) < scaleX.from || Math.min(left, right) > scaleX.to) continue;
    const { canvas } = paint(block, heatmap, group);
    // A negative width or height does not mirror the picture, so for reversed axes the canvas is mirrored.
    context.save();
    context.translate(left, top);
    context.scale(Math.sign(right - left) || 1, Math.sign(bottom - top) || 1);
    context.drawImage(
      canvas,
      skipped / group.columns,
      0,
      (block.count - skipped) / group.columns,
      rows / group.rows,
      0,
      0,
      Math.abs(right - left),
      Math.abs(bottom - top),
    );
    context.restore();
  }
}

/** Paints the columns that are not painted yet: usually the newest one. */
function paint(block: HeatmapBlock, { rows, options }: HeatmapSeriesModel, group: CellGroup): Picture {
  const { palette, keepsPeaks } = options;
  let picture = pictures.get(block);
  if (!picture || picture.group.columns !== group.columns || picture.group.rows !== group.rows) {
    const canvas = new OffscreenCanvas(BLOCK_COLUMNS / group.columns, Math.ceil(rows / group.rows));
    picture = { canvas, context: canvas.getContext('2d')!, group, palette, count: 0 };
    pictures.set(block, picture);
  }
  if (picture.palette !== palette) Object.assign(picture, { palette, count: 0 });
  if (picture.count === block.count) return picture;

  // Columns may have been added to the last group that was painted.
  const from = Math.floor(picture.count / group.columns);
  const to = Math.ceil(block.count / group.columns);
  const image = new ImageData(to - from, picture.canvas.height);
  const pixels = new Uint32Array(image.data.buffer);
  const colorOf = createColoring(palette);
  const cells = { rows, group, keepsPeaks };
  for (let x = from; x < to; x++) {
    for (let y = 0; y < image.height; y++) {
      const value = valueOfGroup(block, cells, x, y);
      // An empty cell stays transparent.
      if (Number.isFinite(value)) pixels[y * image.width + x - from] = colorOf(value);
    }
  }
  picture.context.putImageData(image, from, 0);
  picture.count = block.count;
  return picture;
}

const tables = new WeakMap<HeatmapPalette, Uint32Array>();

function createColoring(palette: HeatmapPalette): (value: number) => number {
  let table = tables.get(palette);
  if (!table) {
    table = Uint32Array.from(palette.colors, packColor);
    tables.set(palette, table);
  }
  const colors = table;
  const last = colors.length - 1;
  const { start, end } = palette.range;
  const factor = end === start ? 0 : colors.length / (end - start);
  return (value) => {
    const index = Math.floor((value - start) * factor);
    return colors[index < 0 ? 0 : index > last ? last : index];
  };
}
