import Layer from 'ol/layer/Layer';
import type { FrameState } from 'ol/Map';
import { fromLonLat } from 'ol/proj';
import { apply } from 'ol/transform';
import { nearestCopy, type Position } from '../../../shared/map/positions';
import { Track, type Point } from '../track';

const LINE_WIDTH = 5;
/** A browser draws many short lines far faster than one that crosses itself all over the map. */
const LINE_POINTS = 200;
/** More new points than this, on a map that nobody sees, are drawn with all the others. */
const MAX_NEW_POINTS = 1000;
/** Of the map's own coordinates, in metres. */
const WORLD_WIDTH = 2 * Math.PI * 6378137;

/** What has to stay the same for the picture to stay. */
function viewOf({ viewState, size, pixelRatio }: FrameState): string {
  return [viewState.center, viewState.resolution, viewState.rotation, size, pixelRatio].join();
}

/**
 * A way on the map. A new point adds its piece to the picture that is there, so it costs the same however long the way
 * is; only another view draws all of it.
 */
export function createTraceLayer(color: string) {
  const track = new Track();
  const canvas = document.createElement('canvas');
  canvas.style.cssText = 'position:absolute;width:100%;height:100%';
  const context = canvas.getContext('2d')!;
  let newest: Position | undefined;
  let drawnView: string | undefined;
  /** The last point that is drawn, and those that came after it. */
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

  /** Another size or none of the canvas empties it. */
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
      // The line goes on over the 180th meridian, not back around the world.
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
