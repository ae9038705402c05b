import { Vector3, type Camera } from 'three';
import type { Chart3DModel } from '../../model/chart-3d';
import type { Pen } from '../pen';
import { axesOf, ticksOf, toCube, type BackWalls, type Direction } from './box';

const LABEL_DISTANCE = 14;
const TITLE_DISTANCE = 42;
/** Distance above the vertical edge: in a narrow chart, a title next to its middle would be cut off. */
const UPRIGHT_TITLE_DISTANCE = 24;
/** Between two texts side by side. */
const MIN_GAP = 4;

/** A text that was written around a position, in device pixels. */
interface Text {
  x: number;
  y: number;
  halfWidth: number;
}

/** Writes ticks and titles beside the edges of the cube, on a canvas over the scene. */
export function drawLabels(pen: Pen, chart: Chart3DModel, camera: Camera, walls: BackWalls): void {
  const { width, height } = pen.context.canvas;
  const toScreen = (point: Vector3) => {
    const { x, y } = point.clone().project(camera);
    return { x: ((x + 1) / 2) * width, y: ((1 - y) / 2) * height };
  };
  const center = toScreen(new Vector3());
  const { fontSize, text: color } = pen.theme;
  const written: Text[] = [];

  /**
   * Writes a text at a distance from a point, away from the center of the cube, so that it is outside the cube. Omits the
   * text if another one is already there: at a corner, the ends of two axes are close together.
   */
  function write(text: string, point: Vector3, distance: number): void {
    const at = toScreen(point);
    const length = Math.hypot(at.x - center.x, at.y - center.y) || 1;
    const away = (distance * pen.ratio) / length;
    const x = at.x + (at.x - center.x) * away;
    const y = at.y + (at.y - center.y) * away;
    const halfWidth = pen.width(text) / 2;
    const isClose = (other: Text) =>
      Math.abs(other.x - x) < other.halfWidth + halfWidth + MIN_GAP * pen.ratio &&
      Math.abs(other.y - y) < fontSize * pen.ratio;
    if (written.some(isClose)) return;
    written.push({ x, y, halfWidth });
    pen.text(text, { x, y }, color);
  }

  const edges = labeledEdges(walls, toScreen);
  const pointAt = (direction: Direction, at: number) => {
    const point = edges[direction].clone();
    point[direction] = at;
    return point;
  };
  const axes = Object.entries(axesOf(chart)) as [Direction, Chart3DModel['axisX']][];

  pen.font(fontSize, 600);
  for (const [direction, { title }] of axes) {
    if (!title) continue;
    if (direction === 'y') {
      const { x, y } = toScreen(pointAt(direction, 1));
      pen.text(title, { x, y: y - UPRIGHT_TITLE_DISTANCE * pen.ratio }, color);
    } else write(title, pointAt(direction, 0), TITLE_DISTANCE);
  }
  pen.font(fontSize);
  for (const [direction, axis] of axes) {
    for (const { value, text } of ticksOf(axis)) {
      write(text, pointAt(direction, toCube(axis, value)), LABEL_DISTANCE);
    }
  }
}

/** Returns the front edges of the floor, and the leftmost vertical edge. */
function labeledEdges(
  { x, y, z }: BackWalls,
  toScreen: (point: Vector3) => { x: number },
): Record<Direction, Vector3> {
  const upright = [new Vector3(x, 0, -z), new Vector3(-x, 0, z)].sort(
    (a, b) => toScreen(a).x - toScreen(b).x,
  );
  return { x: new Vector3(0, y, -z), y: upright[0], z: new Vector3(-x, y, 0) };
}
