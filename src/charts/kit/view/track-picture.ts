import type { LineSeriesModel } from '../model/line-series';
import { drawDensePoints } from './dense-points';
import { drawPoints, strokeLine } from './line-paths';
import { packColor } from './packed-color';
import type { Plot } from './plot';
import type { VisibleLine } from './visible-line';

/** Minimum number of samples for which a stored picture is faster than drawing all of them again. */
const MIN_SAMPLES = 5000;

/** A track is not ordered along an axis, so no sample can be left out, and drawing a long track is slow. */
export function isLongTrack({ options, isRising, from, to }: VisibleLine): boolean {
  return !isRising && to - from >= MIN_SAMPLES && !options.areaColor;
}

/** Stores the picture of a long track, so that only new samples have to be drawn. */
export class TrackPicture {
  readonly #canvas = document.createElement('canvas');
  readonly #context = this.#canvas.getContext('2d')!;
  #key = '';
  #drawnTo = 0;

  drawOnto(target: CanvasRenderingContext2D, plot: Plot, series: LineSeriesModel, line: VisibleLine): void {
    const { width, height, left, top, ratio } = plot;
    const { factorX, shiftX, factorY, shiftY, options, to } = line;
    const place = [width, height, left, top, ratio, factorX, shiftX, factorY, shiftY];
    const key = JSON.stringify([place, series.data.epoch, options]);
    if (key !== this.#key) {
      this.#canvas.width = width;
      this.#canvas.height = height;
      this.#drawnTo = 0;
      this.#key = key;
    }
    if (this.#drawnTo < to) this.#add({ ...line, from: Math.max(0, this.#drawnTo - 1) }, plot);
    this.#drawnTo = to;
    target.drawImage(this.#canvas, left, top);
  }

  #add(line: VisibleLine, plot: Plot): void {
    const context = this.#context;
    const { stroke, pointColor, pointDisplay, pointSize } = line.options;
    const moved = { ...line, shiftX: line.shiftX - plot.left, shiftY: line.shiftY - plot.top };
    // With this many samples, there is never enough space for sparse points.
    const hasPoints = pointColor !== null && pointDisplay === 'always';
    const isCrowd = hasPoints && line.from === 0 && !line.color && !line.size;
    if (isCrowd) {
      const image = context.createImageData(plot.width, plot.height);
      drawDensePoints(image, moved, pointSize * plot.ratio, packColor(pointColor));
      context.putImageData(image, 0, 0);
      context.globalCompositeOperation = 'destination-over'; // the line belongs below them
    }
    if (stroke) strokeLine(context, plot, moved, stroke);
    context.globalCompositeOperation = 'source-over';
    if (hasPoints && !isCrowd) drawPoints(context, plot, moved, pointColor);
  }
}
