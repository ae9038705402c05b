import type { Column } from '../types';
import { blendOver } from './packed-color';

export interface DenseLine {
  x: Column;
  y: Column;
  /** The samples to draw: from the first index up to, not including, the second. */
  from: number;
  to: number;
  /** Pixel = value * factor + shift, counted from the upper left corner of the plot. */
  factorX: number;
  shiftX: number;
  factorY: number;
  shiftY: number;
  /** Distance in Y from which the line between two samples is left out. */
  maxStep?: number;
  width: number;
  /** One packed color for the line, or one for each sample. */
  color: number | Column;
  /** If given, the area between the line and this pixel is filled, and the line itself is not drawn. */
  base?: number;
}

/** Pixels by which samples in a column may differ from a straight line through it and still be drawn as that line. */
const STRAIGHT = 0.4;

/**
 * Draws lines that have several samples in each pixel column. Only the lowest and the highest pixel of each column
 * matter, and the pixels between them are written directly into an image. This is several times faster than a path of
 * the canvas, which computes the outline of every stroke.
 */
class DenseLines {
  #pixels = new Uint32Array(0);
  #width = 0;
  #height = 0;
  /** Rows that contain something: from the first up to, not including, the second. */
  #firstRow = 0;
  #endRow = 0;

  // State of the line that `add` is drawing.
  #lineWidth = 0;
  #base: number | undefined;
  /** Color at the current sample. */
  #color = 0;
  /** Lowest and highest sample in the current pixel column; NaN if the column has none. */
  #low = NaN;
  #high = NaN;
  #maxStep = Infinity;
  /** Where the last two pieces of the line ended: an angle at north alternates between two places. */
  #end = { column: NaN, y: NaN };
  #endBefore = { column: NaN, y: NaN };

  begin(width: number, height: number): void {
    const count = width * height;
    if (this.#pixels.length < count) this.#pixels = new Uint32Array(count);
    else this.#pixels.fill(0, this.#firstRow * this.#width, this.#endRow * this.#width);
    this.#width = width;
    this.#height = height;
    this.#firstRow = height;
    this.#endRow = 0;
  }

  /** Replaces the rows of the canvas that contain something in this image. */
  putOnto(context: CanvasRenderingContext2D, left: number, top: number): void {
    const bytes = new Uint8ClampedArray(this.#pixels.buffer, 0, this.#width * this.#height * 4);
    const rows = this.#endRow - this.#firstRow;
    if (rows <= 0) return;
    const image = new ImageData(bytes, this.#width, this.#height);
    context.putImageData(image, left, top, 0, this.#firstRow, this.#width, rows);
  }

  add(line: DenseLine): void {
    const { x, y, from, to, factorX, shiftX, factorY, shiftY, maxStep = Infinity, width, color, base } = line;
    this.#lineWidth = width;
    this.#base = base;
    if (typeof color === 'number') this.#color = color;
    this.#maxStep = maxStep;
    this.#end.column = this.#endBefore.column = NaN;
    let column = NaN; // NaN: the next sample begins a new piece of the line
    let firstColumn = NaN;
    let enter = 0;
    let low = 0;
    let high = 0;
    let lastX = 0;
    let lastY = 0;
    for (let index = from; index < to; index++) {
      const atY = y[index] * factorY + shiftY;
      const atX = x[index] * factorX + shiftX;
      const at = Math.floor(atX);
      const isConnected = Math.abs(atY - lastY) < maxStep; // false if the value is missing
      if (at === column && isConnected) {
        if (atY < low) low = atY;
        else if (atY > high) high = atY;
      } else {
        this.#low = low;
        this.#high = high;
        if (Number.isNaN(column) || !isConnected) {
          this.#finish(column, enter, lastY, column === firstColumn);
          enter = atY;
          firstColumn = at;
        } else {
          // The line goes from one column to the next at their border, and also crosses the columns without a sample.
          const direction = at > column ? 1 : -1;
          const slope = (atY - lastY) / Math.abs(atX - lastX);
          let border = lastY + slope * Math.abs((direction > 0 ? column + 1 : column) - lastX);
          if (direction > 0) this.#pass(column, enter, border);
          else this.#pass(column, border, enter);
          this.#low = this.#high = NaN;
          // Only columns inside the image: the next sample may be millions of pixels outside.
          const first = direction > 0 ? Math.max(column + 1, 0) : Math.min(column - 1, this.#width - 1);
          const end = direction > 0 ? Math.min(at, this.#width) : Math.max(at, -1);
          border += slope * Math.abs(first - column - direction);
          for (let next = first; (end - next) * direction > 0; next += direction) {
            const after = border + slope;
            if (direction > 0) this.#pass(next, border, after);
            else this.#pass(next, after, border);
            border = after;
          }
          enter = border;
        }
        column = Number.isFinite(atY) ? at : NaN;
        low = high = atY;
        if (typeof color !== 'number') this.#color = color[index]!;
      }
      lastX = atX;
      lastY = atY;
    }
    this.#low = low;
    this.#high = high;
    this.#finish(column, enter, lastY, column === firstColumn);
  }

  /**
   * Draws the end of a piece. A piece in a single column, such as a sample between two gaps, would hardly be visible and
   * becomes a dot, unless there are others beside it.
   */
  #finish(column: number, left: number, right: number, isSingle: boolean): void {
    if (Number.isNaN(column)) return;
    const width = this.#lineWidth;
    const reach = Math.floor(width);
    const isBeside = (other: { column: number; y: number }) =>
      Math.abs(column - other.column) <= reach + 1 && Math.abs(left - other.y) < this.#maxStep;
    if (!isSingle || this.#base !== undefined || isBeside(this.#end) || isBeside(this.#endBefore)) {
      this.#pass(column, left, right);
    } else {
      const end = Math.min(column + reach + 1, this.#width);
      for (let next = Math.max(column - reach, 0); next < end; next++) {
        this.#fill(next, this.#low - width, this.#high + width);
      }
    }
    [this.#end, this.#endBefore] = [this.#endBefore, this.#end];
    this.#end.column = column;
    this.#end.y = right;
  }

  /**
   * Draws the line through one pixel column: from its height at the left border to its height at the right border, by way
   * of the lowest and the highest sample.
   */
  #pass(column: number, left: number, right: number): void {
    if (!(column >= 0 && column < this.#width)) return;
    const top = Math.min(left, right);
    const bottom = Math.max(left, right);
    const low = this.#low;
    const high = this.#high;
    const base = this.#base;
    if (base !== undefined) {
      // In a column without samples, `low` and `high` are NaN and each comparison is false.
      const from = Math.min(low < top ? low : top, base);
      this.#fill(column, from, Math.max(high > bottom ? high : bottom, base));
      return;
    }
    const width = this.#lineWidth;
    if (low < top - STRAIGHT || high > bottom + STRAIGHT) {
      this.#fill(column, Math.min(low, top) - width / 2, Math.max(high, bottom) + width / 2);
      return;
    }
    const rise = bottom - top;
    if (rise > 1) {
      this.#fillSteep(column, left, right);
    } else {
      const middle = (top + bottom) / 2;
      const half = (width * Math.sqrt(1 + rise * rise)) / 2;
      this.#fill(column, middle - half, middle + half);
    }
  }

  /** A line that crosses more rows than columns is filled row by row: filled by columns, it would look like stairs. */
  #fillSteep(column: number, left: number, right: number): void {
    const top = Math.max(Math.min(left, right), 0);
    const bottom = Math.min(Math.max(left, right), this.#height);
    if (top < bottom) this.#touch(Math.floor(top), Math.ceil(bottom));
    const perRow = 1 / (right - left);
    const half = (this.#lineWidth * Math.sqrt(1 + perRow * perRow)) / 2;
    const color = this.#color;
    const opacity = (color >>> 24) / 255;
    for (let row = Math.floor(top); row < bottom; row++) {
      const from = Math.max(row, top);
      const to = Math.min(row + 1, bottom);
      const middle = column + ((from + to) / 2 - left) * perRow;
      const end = Math.min(middle + half, this.#width);
      for (let pixel = Math.max(Math.floor(middle - half), 0); pixel < end; pixel++) {
        const covered = Math.min(pixel + 1, end) - Math.max(pixel, middle - half);
        this.#blend(row * this.#width + pixel, color, opacity * covered * (to - from));
      }
    }
  }

  /** Fills part of a column. A pixel at the end that is only partly covered gets that part of the color's opacity. */
  #fill(column: number, top: number, bottom: number): void {
    const width = this.#width;
    const color = this.#color;
    if (bottom <= 0 || top >= this.#height) return;
    const first = top > 0 ? Math.floor(top) : -1;
    const last = bottom < this.#height ? Math.floor(bottom) : this.#height;
    this.#touch(Math.max(first, 0), Math.min(last + 1, this.#height));
    const opacity = (color >>> 24) / 255;
    if (first === last) {
      this.#blend(first * width + column, color, opacity * (bottom - top));
      return;
    }
    if (first >= 0) this.#blend(first * width + column, color, opacity * (1 - (top - first)));
    if (last < this.#height) this.#blend(last * width + column, color, opacity * (bottom - last));
    const end = last * width + column;
    const pixels = this.#pixels;
    if (opacity === 1) {
      for (let at = (first + 1) * width + column; at < end; at += width) pixels[at] = color;
    } else {
      for (let at = (first + 1) * width + column; at < end; at += width) {
        if (pixels[at] === 0) pixels[at] = color;
        else this.#blend(at, color, opacity);
      }
    }
  }

  #touch(firstRow: number, endRow: number): void {
    if (firstRow < this.#firstRow) this.#firstRow = firstRow;
    if (endRow > this.#endRow) this.#endRow = endRow;
  }

  #blend(at: number, color: number, opacity: number): void {
    this.#pixels[at] = blendOver(this.#pixels[at], color, opacity);
  }
}

let shared: DenseLines | undefined;

/** All charts share one image, because each chart is drawn without interruption. */
export function denseLines(): DenseLines {
  shared ??= new DenseLines();
  return shared;
}
