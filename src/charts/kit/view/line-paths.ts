import { colorFromInteger } from '../colors';
import { clamp, toPixel } from '../scale';
import type { Column, Stroke } from '../types';
import { deviceWidth, type Plot } from './plot';
import type { VisibleLine } from './visible-line';

type Visit = (x: number, y: number, index: number) => void;
type VisitDot = (x: number, y: number) => void;

/** A sample is skipped if it is closer to the previous one than this, in pixels. */
const SAME_SPOT = 0.4;
/** Maximum number of samples in a path: its drawing time grows with the square of its crossings. */
const STROKED_AT_ONCE = 1000;

/**
 * Visits the samples in device pixels: calls `begin` at the start and after each gap, and `go` for the other samples.
 * At the end of a piece without length, such as a sample between two gaps, it calls `finishDot`.
 */
function walk(line: VisibleLine, begin: Visit, go: Visit, finishDot?: VisitDot): void {
  const { x, y, from, to, factorX, shiftX, factorY, shiftY, maxStep } = line;
  let isOn = false;
  let isDot = false;
  let lastX = 0;
  let lastY = 0;
  for (let index = from; index < to; index++) {
    const atX = x[index] * factorX + shiftX;
    const atY = y[index] * factorY + shiftY;
    const isValid = Number.isFinite(atX) && Number.isFinite(atY);
    if (!isValid || (isOn && Math.abs(atY - lastY) >= maxStep)) {
      if (isDot) finishDot?.(lastX, lastY);
      isOn = isDot = false;
    }
    if (!isValid) continue;
    const isNear = Math.abs(atX - lastX) < SAME_SPOT && Math.abs(atY - lastY) < SAME_SPOT;
    if (isOn && isNear && index < to - 1) continue;
    if (isOn) go(atX, atY, index);
    else begin(atX, atY, index);
    isDot = !isOn || (isDot && isNear);
    isOn = true;
    lastX = atX;
    lastY = atY;
  }
  if (isDot) finishDot?.(lastX, lastY);
}

/** Does the same as `walk`, and also visits the corners of a line that is drawn in steps. */
function walkLine(line: VisibleLine, begin: Visit, go: Visit, finishDot?: VisitDot): void {
  if (line.options.curve !== 'steps') return walk(line, begin, go, finishDot);
  let lastY = 0;
  walk(
    line,
    (x, y, index) => {
      begin(x, y, index);
      lastY = y;
    },
    (x, y, index) => {
      go(x, lastY, index);
      go(x, y, index);
      lastY = y;
    },
    finishDot,
  );
}

/** Adds a dot that is twice as wide as the line. */
function addDot(context: CanvasRenderingContext2D, x: number, y: number): void {
  const radius = context.lineWidth / 2;
  context.moveTo(x + radius, y);
  context.arc(x, y, radius, 0, 2 * Math.PI);
}

export function strokeLine(
  context: CanvasRenderingContext2D,
  { ratio }: Plot,
  line: VisibleLine,
  stroke: Stroke,
): void {
  context.lineWidth = deviceWidth(stroke, ratio);
  context.lineJoin = line.to - line.from > 1000 ? 'bevel' : 'round';
  context.strokeStyle = stroke.color;
  context.beginPath();
  if (line.color) {
    strokeInColors(context, line, line.color);
  } else {
    strokeInPieces(context, line);
  }
  context.stroke();
}

function strokeInPieces(context: CanvasRenderingContext2D, line: VisibleLine): void {
  const isLong = line.to - line.from > STROKED_AT_ONCE;
  let length = 0;
  walkLine(
    line,
    (x, y) => context.moveTo(x, y),
    (x, y) => {
      context.lineTo(x, y);
      if (!isLong || ++length < STROKED_AT_ONCE) return;
      length = 0;
      context.stroke();
      context.beginPath();
      context.moveTo(x, y);
    },
    (x, y) => addDot(context, x, y),
  );
}

/** Each part of the line has the color of the sample at its end. */
function strokeInColors(context: CanvasRenderingContext2D, line: VisibleLine, colors: Column): void {
  let current: number | undefined;
  let last: [number, number] = [0, 0];
  const begin = (x: number, y: number) => {
    context.moveTo(x, y);
    last = [x, y];
  };
  walkLine(line, begin, (x, y, index) => {
    if (colors[index] !== current) {
      context.stroke();
      context.beginPath();
      context.moveTo(...last);
      current = colors[index]!;
      context.strokeStyle = colorFromInteger(current);
    }
    context.lineTo(x, y);
    last = [x, y];
  });
}

/** Returns the pixel where areas end: at 0, or at the end of the axis nearest to 0. */
export function areaBase({ scaleY }: Plot): number {
  const { start, end } = scaleY.interval;
  return toPixel(scaleY, clamp(0, Math.min(start, end), Math.max(start, end)));
}

export function fillArea(
  context: CanvasRenderingContext2D,
  plot: Plot,
  line: VisibleLine,
  color: string,
): void {
  const base = areaBase(plot);
  let lastX: number | undefined;
  const go = (x: number, y: number) => {
    context.lineTo(x, y);
    lastX = x;
  };
  const finish = () => lastX !== undefined && context.lineTo(lastX, base);
  context.beginPath();
  walkLine(
    line,
    (x, y) => {
      finish();
      context.moveTo(x, base);
      go(x, y);
    },
    go,
  );
  finish();
  context.fillStyle = color;
  context.fill();
}

export function drawPoints(
  context: CanvasRenderingContext2D,
  { ratio }: Plot,
  line: VisibleLine,
  color: string,
): void {
  context.fillStyle = color;
  context.beginPath();
  const draw: Visit = (x, y, index) => {
    const radius = ((line.size?.[index] ?? line.options.pointSize) * ratio) / 2;
    if (line.color) {
      context.fill();
      context.beginPath();
      context.fillStyle = colorFromInteger(line.color[index]);
    }
    context.moveTo(x + radius, y);
    context.arc(x, y, radius, 0, 2 * Math.PI);
  };
  walk(line, draw, draw);
  context.fill();
}
