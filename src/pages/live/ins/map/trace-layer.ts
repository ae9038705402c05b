import Layer from 'ol/layer/Layer';
import type { FrameState } from 'ol/Map';
import { fromLonLat } from 'ol/proj';
import { apply } from 'ol/transform';
import { nearestCopy, type Position } from '../../../shared/map/positions';
import { Track, type Point } from '../track';

const LINE_WIDTH = 5;
/** Points for each drawn line: a browser draws many short lines far faster than a long one that crosses itself often. */
const LINE_POINTS = 200;
/** Maximum number of points to add to the picture one by one. After more, as on a hidden map, all points are drawn again. */
const MAX_NEW_POINTS = 1000;
/** Width of the world in the map's own coordinates, in meters. */
const WORLD_WIDTH = 2 * Math.PI * 6378137;

/** The existing picture can be used as long as this text doesn't change. */
function viewOf({ viewState, size, pixelRatio }: FrameState): string {
  return [viewState.center, viewState.resolution, viewState.rotation, size, pixelRatio].join();
}

/**
 * Draws a track on the map. A new point is added to the existing picture, so its cost doesn't depend on the length of
 * the track. Only a changed view draws the whole track.
 */
export function createTraceLayer(color: string) {
  const track = new Track();
  const canvas = document.createElement('canvas');
  canvas.style.cssText = 'position:absolute;width:100%;height:100%';
  const context = canvas.getContext('2d')!;
  let newest: Position | undefined;
  let drawnView: string | undefined;
  /** The last drawn point, and all later points. */
  let added: Point[] = [];

  function drawLine(points: readonly Point[], { coordinateToPixelTransform, viewState }: FrameState): void {
    const world = WORLD_WIDTH * Math.round((viewState.center[0] - points[0][0]) / WORLD_WIDTH);
    for (let first = 0; first < points.length - 1; first += LINE_POINTS) {
      context.beginPath();
      for (const [x, y] of points.slice(first, first + LINE_POINTS + 1)) {
        const [left, top] = apply(coordinateToPixelTransform, [x + world, y]);
        context.lineTo(left, top);
      }
      context.stroke();
    }
  }

  /** Setting the size of a canvas clears it, even if the size doesn't change. */
  function prepare({ size, pixelRatio }: FrameState): void {
    const [width, height] = size as [number, number];
    canvas.width = Math.round(width * pixelRatio);
    canvas.height = Math.round(height * pixelRatio);
    context.scale(pixelRatio, pixelRatio);
    Object.assign(context, {
      strokeStyle: color,
      lineWidth: LINE_WIDTH,
      lineJoin: 'round',
      lineCap: 'round',
    });
  }

  function draw(frame: FrameState): HTMLElement {
    const view = viewOf(frame);
    if (view !== drawnView) {
      prepare(frame);
      added = [...track.points];
      drawnView = view;
    }
    if (added.length > 1) drawLine(added, frame);
    added = added.slice(-1);
    return canvas;
  }

  const layer = new Layer({ render: (frame) => draw(frame) });

  return {
    layer,
    add(position: Position): void {
      // The line crosses the 180th meridian, instead of going back around the world.
      newest = newest ? nearestCopy(position, newest) : position;
      const point = fromLonLat(newest) as Point;
      track.add(point);
      added.push(point);
      if (added.length > MAX_NEW_POINTS) {
        added = [];
        drawnView = undefined;
      }
      layer.changed();
    },
    clear(): void {
      track.clear();
      newest = drawnView = undefined;
      layer.changed();
    },
  };
}
